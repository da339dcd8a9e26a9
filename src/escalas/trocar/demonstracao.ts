/*
 * Generates the demonstration's swaps, relocations and emergency releases, all dated relative to
 * hoje. duplas picks pairs of colleagues from the acervo, gerar deals them out to the examples,
 * and the two documentos functions turn each example into documents. Records and adjusted days
 * come from the same functions the real writes use, so the examples follow the same rules. Undone
 * examples keep their record but leave no effect on lotações or turnos.
 */
import type { Ferias } from '@/afastamentos/tipos'
import { primeirosDaLista } from '@/cadastro/demonstracao/primeiros'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { agruparPor } from '@/data/empresa/agruparPor'
import { horarioDaJornada } from '../conferir/periodosDeTrabalho'
import { lotacaoEmVigor } from '../jornada/lotacao'
import type { Autoria, LiberacaoDeEmergencia, Lotacao, Posto, Remanejo, TrocaDeEscala } from '../tipos'
import { registroDoRemanejo, turnosNoDestino } from './remanejo'
import { diasComATroca, diasParaPassar, type PedidoDeTroca, registroDaTroca } from './troca'

const SUPERVISOR = { uid: 'demonstracao', nome: 'Supervisão operacional' }

/**
 * Counts haDias backwards: with hoje on the 20th and haDias 2, the stamp is the 18th at 10:20.
 */
const lancado = (hoje: Dia, haDias: number, hora = '10:20'): Autoria => ({
  ...SUPERVISOR,
  em: paraISO(`${somarDias(hoje, -haDias)}T${hora}`),
})

interface Dupla {
  posto: Posto
  a: Lotacao
  b: Lotacao
}

/** De cada posto, dois do 12x36 que se revezam no mesmo horário, sem férias por perto, e que não estão no alto das listas. */
function duplas(hoje: Dia, acervo: Acervo): Dupla[] {
  // The window covers the examples, whose relocations run from 24 days ago to 9 days ahead. Férias
  // that merely touch it exclude the person: ending at -25 counts, starting at 21 does not.
  const desde = somarDias(hoje, -25)
  const ate = somarDias(hoje, 20)
  const deFerias = new Set(
    acervo<Ferias>('ferias').flatMap(f => (f.fim >= desde && f.inicio <= ate ? f.funcionarioId : [])),
  )
  const primeiros = primeirosDaLista(acervo<Funcionario>('funcionarios'), hoje)
  const plantonistas = agruparPor(
    acervo<Lotacao>('escalas').filter(
      l =>
        l.tipoJornada === '12x36' &&
        lotacaoEmVigor(l) &&
        !deFerias.has(l.funcionarioId) &&
        !primeiros.has(l.funcionarioId),
    ),
    ({ postoId }) => postoId,
  )
  return acervo<Posto>('postos')
    .toReversed()
    .flatMap(posto => {
      // Only the first plantonista of the post is tried as a. The colleague must start at the same
      // time and leave at least one day to hand over within two days from hoje; a post without
      // such a pair is dropped.
      const [a, ...colegas] = plantonistas.get(posto.id) ?? []
      const b = a && colegas.find(l => l.horaEntrada === a.horaEntrada && diasParaPassar(a, l, hoje, 2).length)
      return b ? { posto, a, b } : []
    })
}

interface TrocaDeExemplo extends Pick<TrocaDeEscala, 'tipo' | 'motivo'> {
  /**
   * Days from hoje, negative for the past. The values are even, so in the two-day cycle of the
   * 12x36 they land on the same phase that duplas tested from hoje.
   */
  daquiA: number
  liberada?: string
  desfeita?: string
}

// As que valem ficam no futuro: os dias passados já têm as batidas de quem a escala mandava.
const TROCAS: readonly TrocaDeExemplo[] = [
  { tipo: 'permuta', daquiA: 2, motivo: 'Consulta médica do filho' },
  { tipo: 'repasse', daquiA: 4, motivo: 'Casamento da irmã', liberada: 'Sem folguista disponível para o plantão' },
  { tipo: 'permuta', daquiA: -6, motivo: 'Prova na faculdade', desfeita: 'A prova foi remarcada' },
]

function documentosDaTroca(
  { daquiA, liberada, desfeita, ...troca }: TrocaDeExemplo,
  i: number,
  dupla: Dupla,
  hoje: Dia,
) {
  const { a, b } = dupla
  // Takes the first day that a can pass to b in a two-day window, and bDia is the day after. With
  // daquiA 2 the window is days 2 and 3; if a works on day 3, the swap is 3 for 4. The assertion
  // relies on the pair having come from duplas.
  const aDia = diasParaPassar(a, b, somarDias(hoje, daquiA), 2)[0]!
  const pedido: PedidoDeTroca = { ...troca, a, b, aDia, bDia: somarDias(aDia, 1) }
  // An undone swap is launched 10 days ago and undone 8 days ago, both before its own day, about 6
  // days ago. The others are launched 1 and 2 days ago, by position.
  const autor = lancado(hoje, desfeita ? 10 : i + 1)
  const registro = documento<TrocaDeEscala>('escalas_trocas', {
    ...registroDaTroca(pedido, autor),
    id: `troca-0${i + 1}`,
    ...(liberada && { liberadaPor: { ...autor, motivo: liberada, regras: ['semana-acima-do-limite'] } }),
    ...(desfeita && { estado: 'desfeita', desfeitaPor: { ...lancado(hoje, 8), motivo: desfeita } }),
  })
  // A swap in force must also appear in the adjusted days of both lotações; an undone one must
  // not, so only its record is written.
  const lados = desfeita ? [] : (['a', 'b'] as const)
  return [
    registro,
    ...lados.map(lado => documento('escalas', { id: dupla[lado].id, diasAjustados: diasComATroca(pedido, lado) })),
  ]
}

const REMANEJOS = [
  { de: 2, ate: 9, motivo: 'ferias', motivoTexto: '' },
  { de: -24, ate: -17, motivo: 'reforco', motivoTexto: '' },
  { de: -9, ate: -3, motivo: 'outro', motivoTexto: 'Obra na portaria', desfeito: 'O cliente adiou a obra' },
]

function documentosDoRemanejo(
  exemplo: (typeof REMANEJOS)[number],
  i: number,
  origem: Dupla,
  destino: Posto,
  hoje: Dia,
) {
  const { de, ate, desfeito, ...motivo } = exemplo
  const deISO = somarDias(hoje, de)
  const ateISO = somarDias(hoje, ate)
  // Launches at least one day ago and three days before the start when that is earlier: de 2 gives
  // 1, de -9 gives 12. The undone example is then closed 11 days ago, still before it began.
  const haDias = Math.max(1, 3 - de)
  const noDestino = {
    paraPostoId: destino.id,
    paraPostoNome: destino.nome,
    funcao: destino.previstos?.[0]?.funcao ?? '',
  }
  const pedido = { ...motivo, ...noDestino, escala: origem.a, deISO, ateISO, horario: horarioDaJornada(origem.a) }
  // Both ends count, so de 2 and ate 9 ask for 8 days. There is no colleague here, hence the null.
  const dias = diasParaPassar(origem.a, null, deISO, ate - de + 1)
  const remanejo: Remanejo = {
    ...registroDoRemanejo(pedido, { dias }, lancado(hoje, haDias), origem.posto.nome),
    id: `remanejo-0${i + 1}`,
    ...(desfeito && {
      estado: 'desfeito',
      encerradoPor: { ...lancado(hoje, haDias - 1), motivo: desfeito, aPartirDe: deISO },
    }),
  }
  // An undone relocation leaves no turnos at the destination, matching an aPartirDe equal to its
  // first day.
  const turnos = desfeito ? [] : turnosNoDestino(remanejo)
  return [documento('escalas_remanejos', remanejo), ...turnos.map(turno => documento('turnos', turno))]
}

// Nenhuma ainda vale: quem experimenta a trava encontra-a fechada.
const LIBERACOES = [
  { haDias: 2, regras: ['semana-acima-do-limite'], motivo: 'Dois vigilantes ilhados pela enchente', cancelada: false },
  { haDias: 11, regras: ['documento-vencido'], motivo: 'Reciclagem feita, aguardando o certificado', cancelada: true },
]

function gerar(hoje: Dia, acervo: Acervo) {
  const todas = duplas(hoje, acervo)
  // Wraps around when there are fewer pairs than examples: with 2 pairs, index 3 reuses pair 1. It
  // counts on duplas finding at least one.
  const dupla = (i: number) => todas[i % todas.length]!
  const funcaoDo = (posto: Posto) => posto.previstos?.[0]?.funcao
  // Each release lasts twelve hours, from 06:40 to 18:40 of a day already past.
  return [
    ...TROCAS.flatMap((troca, i) => documentosDaTroca(troca, i, dupla(i), hoje)),
    ...REMANEJOS.flatMap((remanejo, i) => {
      // Starts after the pairs used by the swaps, so with six pairs or more no person a is both
      // swapped and relocated.
      const origem = dupla(TROCAS.length + i)
      const outros = acervo<Posto>('postos').filter(({ id }) => id !== origem.posto.id)
      // Prefers the last other post whose first planned function matches the origin's, and
      // otherwise takes the first other post.
      const destino = outros.findLast(posto => funcaoDo(posto) === funcaoDo(origem.posto)) ?? outros[0]!
      return documentosDoRemanejo(remanejo, i, origem, destino, hoje)
    }),
    ...LIBERACOES.map(({ haDias, ...liberacao }, i) =>
      documento<LiberacaoDeEmergencia>('liberacoes_emergencia', {
        ...liberacao,
        id: `liberacao-0${i + 1}`,
        escopo: 'posto',
        alvoId: dupla(i).posto.id,
        alvoNome: dupla(i).posto.nome,
        porUid: SUPERVISOR.uid,
        porNome: SUPERVISOR.nome,
        criadaEm: lancado(hoje, haDias, '06:40').em,
        valeAte: lancado(hoje, haDias, '18:40').em,
      }),
    ),
  ]
}

/**
 * duplas reads the escalas from the acervo, so that part has to be generated first.
 */
export const parte: ParteDaDemonstracao = { depoisDe: ['escalas'], gerar }
