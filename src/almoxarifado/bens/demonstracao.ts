/*
 * Builds the sample asset documents for the demonstration. gerar picks posts and people already in
 * the acervo and lists short descriptions of assets, each with its past told as steps counted in
 * days before today. contar then replays each description event by event, using
 * montarEventoDoAtivo and fichaDerivada, to obtain the asset, its events and its repair orders.
 * Since dates are counted from hoje, deadlines and delays keep the same distance from the day of
 * generation.
 */
import { POSTO_INATIVO, postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias, somarMeses } from '@/data/calendario/dias'
import { type Acervo, type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { RUBRICA } from '@/data/demonstracao/rubrica'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { CONTRATO_DE_EXEMPLO } from '@/faturamento/contratos/demonstracao'
import type { Contrato } from '@/faturamento/tipos'
import type { Ativo, EventoDoAtivo, LugarDoBem, OrdemDeManutencao, PromessaDeFalta } from '../tipos'
import { fichaDerivada } from './fichaDerivada'
import { type DadosDoEvento, montarEventoDoAtivo } from './montarEvento'
import { normalizarTipo } from './nomesDeTipo'
import { numeroDoBem } from './numeroDoBem'
import { lugarAlmoxarifado } from './vocabulario'

/**
 * prazoEm counts days from today: negative is already past, 0 is today and null means no deadline
 * was given.
 */
type Conserto = Pick<OrdemDeManutencao, 'defeito' | 'orcamentoCentavos'> & { prazoEm: number | null }
/** Há quantos dias, e o quê. */
type Passo = [haDias: number, evento: DadosDoEvento, conserto?: Conserto]

/**
 * Only what differs from the defaults in contar needs to be said here.
 */
interface BemDeExemplo {
  categoria: string
  /**
   * The last two digits are the cents, so 96_000_00 is 96,000.00.
   */
  centavos: number
  mesesDeUso: number
  mais?: Partial<Ativo>
  /**
   * When absent, the asset enters through lugarAlmoxarifado.
   */
  entrou?: LugarDoBem
  /**
   * Must be listed from oldest to newest, because contar replays the steps in the order given and
   * does not sort them.
   */
  passos?: Passo[]
}

const AUTOR = QUEM_ENTRA.operacoes
const ASSISTENCIAS = ['Eletrônica Guanabara', 'Oficina do Zeca'] as const

const noPosto = ({ id, nome }: Posto): LugarDoBem => ({ tipo: 'posto', id, nome })
/**
 * A repair shop has no id here, so its name alone identifies it; contar copies that name into the
 * order as fornecedor.
 */
const naAssistencia = (nome: string): LugarDoBem => ({ tipo: 'terceiro', id: null, nome })
const conferido = (haDias: number): Passo => [haDias, { tipo: 'contagem' }]
/**
 * With comTermo false the event carries no signature at all, instead of an empty one.
 */
const entregue = (haDias: number, { id, nome }: Pick<Funcionario, 'id' | 'nome'>, comTermo = true): Passo => [
  haDias,
  {
    tipo: 'entrega',
    destino: { tipo: 'pessoa', id, nome },
    condicaoDepois: 'bom',
    ...(comTermo && { assinaturaDataUrl: RUBRICA }),
  },
]

/** Os da sede, que dão à empresa a depreciação de cada mês. */
const DA_SEDE: readonly BemDeExemplo[] = [
  { categoria: 'Veículo de ronda', centavos: 96_000_00, mesesDeUso: 30 },
  { categoria: 'Moto de supervisão', centavos: 21_000_00, mesesDeUso: 14 },
  { categoria: 'Notebook', centavos: 6_000_00, mesesDeUso: 20 },
  { categoria: 'Notebook', centavos: 5_400_00, mesesDeUso: 8 },
  { categoria: 'Impressora', centavos: 2_400_00, mesesDeUso: 64 },
  { categoria: 'Rádio comunicador', centavos: 1_200_00, mesesDeUso: 26 },
  { categoria: 'Rádio comunicador', centavos: 1_200_00, mesesDeUso: 26 },
  { categoria: 'Câmera corporal', centavos: 3_600_00, mesesDeUso: 11 },
  { categoria: 'Lavadora de piso', centavos: 18_000_00, mesesDeUso: 22 },
  { categoria: 'Enceradeira', centavos: 2_880_00, mesesDeUso: 40 },
  { categoria: 'Mesa de reunião', centavos: 4_200_00, mesesDeUso: 48 },
  { categoria: 'Ar-condicionado', centavos: 3_960_00, mesesDeUso: 17 },
  { categoria: 'Bebedouro', centavos: 1_500_00, mesesDeUso: 6, mais: { propriedade: 'locado' } },
]

/**
 * The number i sets both age and serial: 200 gives 27 months and SR40-7300. Callers use separate
 * ranges (below 100 for the posts, then 200, 210, 220, 230 and 240 onwards) so that serials do not
 * repeat. resto.mais is merged last, so extra fields add to the brand and model instead of
 * replacing them.
 */
const radio = (i: number, resto: Partial<BemDeExemplo> = {}): BemDeExemplo => ({
  categoria: 'Rádio HT',
  centavos: 980_00,
  mesesDeUso: 7 + (i % 30),
  ...resto,
  mais: { marca: 'Sertão', modelo: 'SR-40', serie: `SR40-${7100 + i}`, fornecedor: 'Rádio Litoral', ...resto.mais },
})

const RADIOS_PREVISTOS = 4

/** O primeiro posto espera quatro rádios e tem dois; nos outros, uns se conferem mais que outros. */
const dosPostos = (postos: readonly Posto[]): BemDeExemplo[] =>
  postos.flatMap((posto, i) =>
    Array.from({ length: i === 0 ? 2 : 1 + (i % 3) }, (_, n) =>
      radio(i * 3 + n, {
        entrou: noPosto(posto),
        passos: [conferido(2 + ((i * 17 + n * 29) % 60))],
      }),
    ),
  )

/**
 * The second person receives a radio without a signed term. Whoever has left got one 200 days ago
 * and no step returns it, so it remains in that person's hands. Radio 210 is reserved for that
 * case, which leaves room for ten people before it.
 */
const comPessoas = (posto: Posto, pessoas: readonly Funcionario[], jaSaiu: Funcionario | undefined): BemDeExemplo[] => [
  ...pessoas.map((pessoa, i) =>
    radio(200 + i, { entrou: noPosto(posto), passos: [entregue(40 + i, pessoa, i !== 1)] }),
  ),
  ...(jaSaiu ? [radio(210, { entrou: noPosto(posto), passos: [entregue(200, jaSaiu)] })] : []),
]

/** Uma arma com o registro por vencer, e os coletes de quem a leva. */
const doCofre = (hoje: Dia, posto: Posto): BemDeExemplo[] => {
  // registro is the number of days until the registration expires, and the traffic permit follows
  // 90 days later. With 25, the registration falls inside the 60-day notice used in alertas.ts,
  // while the permit, at 115, does not.
  const arma = (serie: string, registro: number): BemDeExemplo => ({
    categoria: 'Arma de fogo',
    centavos: 5_200_00,
    mesesDeUso: 50,
    entrou: noPosto(posto),
    mais: {
      marca: 'Serrana',
      modelo: 'Revólver .38',
      serie,
      criticidade: 'A',
      especificacoes: {
        especie: 'Revólver',
        calibre: '.38',
        validadeCR: somarDias(hoje, registro),
        validadeGuiaTrafego: somarDias(hoje, registro + 90),
      },
    },
    passos: [conferido(3)],
  })
  const colete = (serie: string, validade: number): BemDeExemplo => ({
    categoria: 'Colete balístico',
    centavos: 1_350_00,
    mesesDeUso: 28,
    entrou: noPosto(posto),
    mais: {
      serie,
      criticidade: 'A',
      especificacoes: { nivel: 'III-A', tamanho: 'M', validadeCA: somarDias(hoje, validade) },
    },
    passos: [conferido(3)],
  })
  return [arma('AF-20931', 400), arma('AF-20944', 25), colete('CB-5512', 700), colete('CB-5513', 320)]
}

/**
 * The owner is taken from the post itself, so the asset belongs to the client where it stands.
 */
const doCliente = (posto: Posto): BemDeExemplo[] =>
  ['Geladeira', 'Micro-ondas'].map(categoria => ({
    categoria,
    centavos: 1_900_00,
    mesesDeUso: 12,
    entrou: noPosto(posto),
    mais: { propriedade: 'cliente', clienteProprietarioId: posto.clienteId, marca: 'Nevada' },
    passos: [conferido(15)],
  }))

/**
 * haDias counts back from today and prazoEm counts forward, so 34 with -4 was sent 34 days ago and
 * was due 4 days ago. The third element is what makes contar open a repair order.
 */
const envio = (haDias: number, oficina: string, defeito: string, prazoEm: number | null): Passo => [
  haDias,
  { tipo: 'manutencao-envio', destino: naAssistencia(oficina), observacao: defeito },
  { defeito, prazoEm, orcamentoCentavos: 180_00 },
]
/**
 * Needs an earlier envio in the same list. contar closes the latest order with this amount as the
 * charge, and with no order it would record only the event.
 */
const volta = (haDias: number, valorCentavos: number): Passo => [
  haDias,
  { tipo: 'manutencao-retorno', condicaoDepois: 'bom', valorCentavos },
]

/** Um conserto em cada situação do prazo, e três já entregues. */
const nosConsertos = (posto: Posto): BemDeExemplo[] => {
  const [eletronica, oficina] = ASSISTENCIAS
  const preventiva: Passo = [40, { tipo: 'ocorrencia', motivo: 'preventiva' }]
  // In passos, preventiva goes wherever its 40 days fit: before a recent shipment, but after a
  // return from 141 days ago.
  const lavadora = (passos: Passo[], mesesDeUso: number): BemDeExemplo => ({
    categoria: 'Lavadora de alta pressão',
    centavos: 2_300_00,
    mesesDeUso,
    entrou: noPosto(posto),
    mais: { marca: 'Cascata', preventivaCadaDias: 90 },
    passos,
  })
  // The four open repairs are 4 days late, due today, due in 6 days and without a deadline. Of the
  // finished ones, the first came back 9 days late (due 80 days ago, returned 71 days ago), the
  // second 8 days late and the third a day early.
  return [
    radio(220, { entrou: noPosto(posto), passos: [envio(34, eletronica, 'Não segura a carga.', -4)] }),
    radio(221, { entrou: noPosto(posto), passos: [envio(9, eletronica, 'Botão solto.', 0)] }),
    lavadora([preventiva, envio(5, oficina, 'Perde pressão.', 6)], 18),
    lavadora([preventiva, envio(12, oficina, 'Não liga.', null)], 30),
    radio(222, { entrou: noPosto(posto), passos: [envio(90, eletronica, 'Antena quebrada.', -80), volta(71, 150_00)] }),
    radio(223, {
      entrou: noPosto(posto),
      passos: [envio(120, eletronica, 'Sem áudio.', -110), volta(102, 190_00), conferido(15)],
    }),
    lavadora([envio(150, oficina, 'Vazamento.', -140), volta(141, 650_00), preventiva, conferido(15)], 40),
  ]
}

const perdidosEBaixados = (posto: Posto): BemDeExemplo[] => [
  radio(230, { entrou: noPosto(posto), passos: [[6, { tipo: 'ocorrencia', motivo: 'extravio' }]] }),
  radio(231, { entrou: noPosto(posto), passos: [[70, { tipo: 'baixa', motivo: 'roubo' }]] }),
  radio(232, { entrou: noPosto(posto), passos: [[30, { tipo: 'baixa', motivo: 'dano' }]] }),
]

/** A obra acabou, e ninguém foi buscar o que ficou lá. */
const postoDoContratoEncerrado = ({ id, clienteId }: Contrato): Posto => ({
  id: 'posto-obra-encerrada',
  nome: 'Obra do Armazém C',
  clienteId,
  contratoId: id,
  status: POSTO_INATIVO,
  previstos: [],
})

interface Contada {
  bem: Ativo
  eventos: EventoDoAtivo[]
  ordens: OrdemDeManutencao[]
}

/**
 * Replays one example from its entry onwards. The position i gives the asset number, so it must be
 * unique across the whole list.
 */
function contar(exemplo: BemDeExemplo, i: number, hoje: Dia, clienteDe: ReadonlyMap<string, string>): Contada {
  const { categoria, centavos, mesesDeUso, mais, entrou = lugarAlmoxarifado, passos = [] } = exemplo
  const patrimonio = numeroDoBem(i + 1)
  const id = patrimonio.replace('PAT', 'bem')
  // Goes back from the 10th of the current month, a day that exists in every month: with today
  // 2025-03-27 and 7 months, the result is 2024-08-10. A step older than that would be dated
  // before the entry event, so mesesDeUso has to cover the whole history.
  const dataAquisicao = somarMeses(`${hoje.slice(0, 7)}-10`, -mesesDeUso)
  const nascimento = { id, patrimonio, categoria, valorAquisicaoCentavos: centavos, dataAquisicao }
  // mais comes last so that an example can override these defaults, as client-owned and leased
  // assets do with propriedade.
  let bem: Ativo = { ...nascimento, natureza: 'unico', propriedade: 'empresa', criticidade: 'B', ...mais }
  const eventos: EventoDoAtivo[] = []
  const ordens: OrdemDeManutencao[] = []
  // The purchase becomes the first event, ahead of the given steps. Midday UTC falls on the same
  // calendar day in Brazil, so the dates do not slip back a day.
  const historia: [quando: string, Passo][] = [
    [`${dataAquisicao}T12:00:00.000Z`, [0, { tipo: 'entrada', destino: entrou, condicaoDepois: 'bom' }]],
    ...passos.map((passo): [string, Passo] => [`${somarDias(hoje, -passo[0])}T12:00:00.000Z`, passo]),
  ]
  for (const [quando, [, dados, conserto]] of historia) {
    // The event is built from the asset as it stood before this step, so this must come before bem
    // is updated. The suffix counts from 1 and depends on the event not having been pushed yet.
    const evento = { id: `${id}-${eventos.length + 1}`, ...montarEventoDoAtivo(bem, dados, AUTOR, quando) }
    eventos.push(evento)
    // Derived from the whole history so far, not just from the latest event.
    const ficha = fichaDerivada(eventos)
    // The client follows the post just derived; with no post, or one not in the map, it becomes
    // null. derivadoEm ends up as the time of the last event.
    bem = { ...bem, ...ficha, clienteId: clienteDe.get(ficha.postoBaseId ?? '') ?? null, derivadoEm: quando }
    // Read before any new order is pushed, so a return closes the most recent order; it is
    // undefined when there is none.
    const ordem = ordens.at(-1)
    if (conserto) {
      const { defeito, orcamentoCentavos, prazoEm } = conserto
      // The id comes from the asset alone, so an example may go out for repair only once; a second
      // shipment would repeat it. The client is read after the update above and so reflects the
      // shipment event.
      ordens.push({
        id: `os-${id}`,
        ativoId: id,
        patrimonio,
        categoria,
        defeito,
        orcamentoCentavos,
        fornecedor: dados.destino!.nome,
        prazo: prazoEm === null ? null : somarDias(hoje, prazoEm),
        numeroFornecedor: '',
        situacao: 'aberta',
        abertaEm: quando,
        abertaPorUid: AUTOR.uid,
        abertaPorNome: AUTOR.nome,
        eventoEnvioId: evento.id,
        clienteId: bem.clienteId ?? null,
      })
    } else if (dados.tipo === 'manutencao-retorno' && ordem)
      Object.assign(ordem, {
        situacao: 'concluida',
        concluidaEm: quando,
        concluidaPorNome: AUTOR.nome,
        eventoRetornoId: evento.id,
        cobradoCentavos: dados.valorCentavos,
      })
  }
  return { bem, eventos, ordens }
}

/** Uma no prazo, uma vencida e uma de um tipo que o posto já não espera. */
const promessas = (hoje: Dia, [primeiro, segundo]: readonly Posto[]): PromessaDeFalta[] =>
  (
    [
      [primeiro, 'Rádio HT', 'compra-aprovada', 9],
      [segundo, 'Rádio HT', 'fornecedor-atrasou', -5],
      [segundo, 'Detector de metal', 'remanejado', 4],
    ] as const
  ).map(([posto, categoria, motivo, prazoEm], i) => ({
    id: `falta-${i + 1}`,
    postoId: posto!.id,
    categoria,
    chave: normalizarTipo(categoria),
    quantidade: 1,
    motivo,
    detalhe: null,
    prazo: somarDias(hoje, prazoEm),
    situacao: 'aberta',
    porNome: AUTOR.nome,
  }))

/** Quem trabalha num dos últimos postos: as pessoas dos primeiros entram e saem nos percursos. */
function quemRecebe(acervo: Acervo): Funcionario[] {
  const fichas = new Map(acervo<Funcionario>('funcionarios').map(pessoa => [pessoa.id, pessoa]))
  // Takes the last 40 active assignments, then the first five whose person is found; an assignment
  // without a matching record drops out through the empty array.
  return acervo<Lotacao>('escalas')
    .filter(({ status }) => status === 'Ativo')
    .slice(-40)
    .flatMap(({ funcionarioId }) => fichas.get(funcionarioId) ?? [])
    .slice(0, 5)
}

function gerar(hoje: Dia, acervo: Acervo): DocumentoDeExemplo[] {
  const postos = acervo<Posto>('postos').filter(postoAtivo)
  // The closed contract has to be in the acervo already, because postoDoContratoEncerrado
  // destructures it straight away and would throw on undefined.
  const encerrado = acervo<Contrato>('contratos').find(({ id }) => id === CONTRATO_DE_EXEMPLO.encerrado)!
  const obra = postoDoContratoEncerrado(encerrado)
  // Fixed positions, so at least five active posts are needed, and a sixth when none is called
  // Emergência.
  const [base, deApoio, armado] = [
    postos[1]!,
    postos[4]!,
    postos.find(({ nome }) => nome === 'Emergência') ?? postos[5]!,
  ]
  const jaSaiu = acervo<Funcionario>('funcionarios').find(({ status }) => status === 'Desligado')
  // The closed site is added by hand because postos holds only active ones; without it, the radios
  // left there would have no client.
  const clienteDe = new Map([...postos, obra].map(posto => [posto.id, posto.clienteId]))
  // The order of these groups sets the asset numbers: the 13 from DA_SEDE take 1 to 13 and the
  // first post radio gets 14. Inserting a group in the middle shifts the numbers and ids of those
  // after it.
  const bens = [
    ...DA_SEDE.map(bem => ({ ...bem, passos: [conferido(12)] })),
    ...dosPostos(postos.slice(0, 16)),
    ...comPessoas(base, quemRecebe(acervo), jaSaiu),
    ...doCofre(hoje, armado),
    ...doCliente(deApoio),
    ...nosConsertos(deApoio),
    ...perdidosEBaixados(base),
    ...[0, 1, 2].map(i => radio(240 + i, { entrou: noPosto(obra), passos: [conferido(20 + i)] })),
  ].map((exemplo, i) => contar(exemplo, i, hoje, clienteDe))
  // The first two posts get a document with only their id and the expected radios, while the
  // closed site is written in full because it is created here.
  return [
    documento('postos', obra),
    ...postos
      .slice(0, 2)
      .map(({ id }) =>
        documento('postos', { id, previstoBens: [{ categoria: 'Rádio HT', quantidade: RADIOS_PREVISTOS }] }),
      ),
    ...bens.map(({ bem }) => documento('ativos', bem)),
    ...bens.flatMap(({ eventos }) => eventos.map(evento => documento('ativos_eventos', evento))),
    ...bens.flatMap(({ ordens }) => ordens.map(ordem => documento('patrimonio_os', ordem))),
    ...promessas(hoje, postos).map(promessa => documento('ativos_faltas', promessa)),
    documento('config', { id: 'patrimonio', assistencias: ASSISTENCIAS.map(nome => ({ nome })) }),
  ]
}

/**
 * gerar reads posts, contracts, people and assignments from the acervo, so the parts named in
 * depoisDe have to run first.
 */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'escalas', 'escalas/lotar', 'faturamento/contratos'],
  gerar,
}
