/*
 * Generates a past year of absences for the demonstration. It picks long-serving people, gives
 * them examples, drops those that clash with holidays and unfolds the rest into one fact and one
 * detail per day. Accidents come instead from the INSS periods already in the acervo. Receipts and
 * health records are then derived from old and new details together, so the days have to be built
 * first. Draws are keyed by person or group id.
 */
import { primeirosDaLista } from '@/cadastro/demonstracao/primeiros'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, somarDias } from '@/data/calendario/dias'
import { proximoDiaUtil } from '@/data/calendario/diasUteis'
import { paraISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type Ausencia, datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import { lotacaoAtivaPorPessoa } from '@/escalas/jornada/lotacao'
import { MOTIVO_DO_ACIDENTE, motivoDaAusencia, statusDoMotivo } from '@/escalas/jornada/motivosDeAusencia'
import type { EscalaZerada, Lotacao } from '@/escalas/tipos'
import { DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO } from '@/folha/salario/diasDaEmpresa'
import { COLECAO_SAUDE_DAS_AUSENCIAS } from '../atestado'
import { type CadastroDeSaude, COLECAO_CADASTROS_SAUDE, medicoDoAtestado } from '../saude/cadastros/cadastroDeSaude'
import type { DetalheDaOcorrencia, Ferias } from '../tipos'
import { agruparAusencias } from './agruparAusencias'
import { situacaoPelosRegistros } from './situacaoDoDia'

const POR = 'Departamento pessoal'
/** Os meses mais novos já têm batidas e folha fechada; as ausências deles vêm do ponto. */
const MAIS_NOVA = 100
/**
 * Also sets the cut for veterans: they were admitted more than 367 days before hoje, so the oldest
 * example still falls after their admission.
 */
const MAIS_ANTIGA = 360

type Caso = readonly [motivo: string, dias: number]
/**
 * Dealt out in this order, one per person, starting again after the twentieth. Repeated pairs make
 * a reason come up more often, and with few veterans the last ones are not reached.
 */
const CASOS: readonly Caso[] = [
  ...[1, 1, 1, 2, 2, 3, 3, 2].map((dias): Caso => ['atestado', dias]),
  ...[1, 1, 1].map((dias): Caso => ['falta', dias]),
  ['atestado-horas', 1],
  ['atestado-odontologico', 1],
  ['licenca-luto', 2],
  ['licenca-casamento', 3],
  ['licenca-paternidade', 5],
  ['licenca-doacao-sangue', 1],
  ['licenca-acompanhar-filho', 1],
  ['suspensao', 2],
  ['folga', 1],
]
/**
 * A reason without a key here gets no health record in saudeDosAtestados.
 */
const CIDS: Readonly<Record<string, readonly string[]>> = {
  atestado: ['J11.1', 'A09', 'M54.5', 'M54.5', 'J06.9', 'R51', 'F41.1', 'H10.9', 'I10'],
  'atestado-odontologico': ['K04.0', 'K08.8'],
  [MOTIVO_DO_ACIDENTE]: ['S93.4', 'S61.0'],
}

/**
 * One absence before it is unfolded into days; dias counts the first day too.
 */
interface Exemplo {
  pessoa: Funcionario
  motivo: string
  de: Dia
  dias: number
  catEmitidaEm?: Dia
}

/**
 * Goes back to the nearest daSemana, staying put when dia already is one. From weekday 3 to
 * weekday 5: (3 - 5 + 7) % 7 = 5 days back. The + 7 keeps the remainder from going negative.
 */
const naSemanaDe = (dia: Dia, daSemana: number): Dia => somarDias(dia, -((diaDaSemana(dia) - daSemana + 7) % 7))

function exemplosDoAno(hoje: Dia, veteranos: readonly Funcionario[]): Exemplo[] {
  // Counts on at least one veteran. The cast leaves outros typed as an empty tuple, which is why
  // the map below spells out Funcionario.
  const [dasPontas, ...outros] = veteranos as [Funcionario]
  const ha = (dias: number) => somarDias(hoje, -dias)
  // Four one-day certificates, 100, 145, 190 and 235 days back, each pulled to a Monday or a
  // Friday. Three such are what the 'segunda-ou-sexta' rule in padroesDoAtestado asks for.
  const emPontas = [1, 5, 1, 1].map((daSemana, i) => naSemanaDe(ha(MAIS_NOVA + 45 * i), daSemana))
  return [
    ...emPontas.map(de => ({ pessoa: dasPontas, motivo: 'atestado', de, dias: 1 })),
    ...outros.map((pessoa: Funcionario, i) => {
      const [motivo, dias] = CASOS[i % CASOS.length]!
      // Adding dias to the lower bound keeps the last day old enough as well: a two-day case
      // starts at least 102 days back and ends at least 101 back.
      const de = ha(criarSorteio(`ausência ${pessoa.id}`).inteiro(MAIS_NOVA + dias, MAIS_ANTIGA))
      return { pessoa, motivo, dias, de }
    }),
  ]
}

/** O acidente que levou ao INSS, com a CAT no primeiro dia útil. */
function acidente({ inicio }: EscalaZerada, pessoa: Funcionario): Exemplo {
  const dias = DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO
  // The absence takes up the days the company pays and ends on the eve of inicio, so it meets the
  // INSS period without overlapping it.
  const de = somarDias(inicio, -dias)
  return { pessoa, motivo: MOTIVO_DO_ACIDENTE, de, dias, catEmitidaEm: proximoDiaUtil(somarDias(de, 1)) }
}

function diasDoExemplo({ pessoa, motivo, de, dias, catEmitidaEm }: Exemplo, postoId: string) {
  const { atestado, soDeHoras } = motivoDaAusencia(motivo)
  // The start date tells apart the groups of one person, and each day adds its position: the
  // second day ends in -2.
  const grupoId = `historico-${pessoa.id.slice(7)}-${de}`
  // Both ends are included, hence the - 1: three days from the 10th go to the 12th.
  return datasDoPeriodo(de, somarDias(de, dias - 1)).map((data, i) => {
    const dosDois = {
      id: `${grupoId}-${i + 1}`,
      funcionarioId: pessoa.id,
      data,
      status: statusDoMotivo(motivo),
      grupoId,
      postoId,
    }
    // The fact leaves the reason out; motivo goes only into detalhe, which shares its id.
    const fato: Ausencia = {
      ...dosDois,
      funcionarioNome: pessoa.nome,
      origem: 'dp',
      registradoPor: POR,
      ...(motivo === 'folga' && { folga: true }),
      ...(soDeHoras && { horaInicio: '08:00', horaFim: '11:00' }),
      ...(atestado && { emitidoEm: de, entregueEm: paraISO(`${somarDias(de, 1)}T10:00`) }),
    }
    // Only the first day carries the CAT date, as in diasDoLancamento.
    const detalhe: DetalheDaOcorrencia = { ...dosDois, motivo, ...(i === 0 && catEmitidaEm && { catEmitidaEm }) }
    return { fato, detalhe }
  })
}

function saudeDosAtestados(detalhes: readonly DetalheDaOcorrencia[], cadastros: readonly CadastroDeSaude[]) {
  // The empty array makes flatMap drop whoever is not a professional or yields no doctor.
  const medicos = cadastros.flatMap(um => (um.especie === 'profissional' && medicoDoAtestado(um)) || [])
  const locais = cadastros.filter(({ especie }) => especie === 'local').map(({ id, nome }) => ({ id, nome }))
  // Leaves one detail per group. A repeated key overwrites, so the last day stays, which is
  // harmless for days made by diasDoExemplo: the fields read below are equal across a group.
  const primeiros = new Map(detalhes.map(detalhe => [detalhe.grupoId, detalhe]))
  return [...primeiros.values()].flatMap(({ grupoId, funcionarioId, motivo }) => {
    const cids = CIDS[motivo]
    if (!grupoId || !cids) return []
    const conselho = motivo === 'atestado-odontologico' ? 'CRO' : 'CRM'
    // Keyed by person, so each certificate of the same person starts from the same draw of doctor
    // and place; the cid is keyed by group and can change from one to the next.
    const daPessoa = criarSorteio(`médico ${funcionarioId}`)
    return documento(COLECAO_SAUDE_DAS_AUSENCIAS, {
      id: grupoId,
      grupoId,
      funcionarioId,
      cid: criarSorteio(`cid ${grupoId}`).um(cids),
      medico: daPessoa.um(medicos.filter(medico => medico.conselho === conselho)),
      local: daPessoa.um(locais),
    })
  })
}

/**
 * (i + 1) % 6 is 0 at i = 5 and i = 11, so the sixth and the twelfth periods go without a receipt.
 */
const UM_SEM_PAPEL_A_CADA = 6

const comprovantes = (detalhes: readonly DetalheDaOcorrencia[]) =>
  agruparAusencias(detalhes.filter(({ motivo }) => motivoDaAusencia(motivo).pedeComprovante))
    .filter((_, i) => (i + 1) % UM_SEM_PAPEL_A_CADA)
    .map(({ grupoId, rotulo, de, itens }) => ({
      ...documento('ocorrencias_detalhe', { id: itens[0]!.id }),
      arquivo: {
        campo: 'comprovanteUrl',
        caminho: `atestados/${itens[0]!.funcionarioId}/${grupoId}.pdf`,
        linhas: [rotulo, `A partir de ${diaBr(de)}`, 'Documento de exemplo, sem valor.'],
      },
    }))

function gerar(hoje: Dia, acervo: Acervo) {
  const pessoas = acervo<Funcionario>('funcionarios')
  const lotacaoDe = lotacaoAtivaPorPessoa(acervo<Lotacao>('escalas'))
  const feriasDe = agruparPor(acervo<Ferias>('ferias'), ({ funcionarioId }) => funcionarioId)
  const zerados = acervo<EscalaZerada>('escalas_zeradas')
  const zeradosDe = agruparPor(zerados, ({ funcionarioId }) => funcionarioId)
  const primeiros = primeirosDaLista(pessoas, hoje)
  // Whoever has a zeroed period is left out, so no example lands on top of it. A missing admissao
  // counts as hoje and fails the cut. The posting is required because postoId is read from it
  // further down.
  const veteranos = pessoas.filter(
    ({ id, status, admissao = hoje, vinculo }) =>
      status === 'Ativo' &&
      !primeiros.has(id) &&
      !zeradosDe.has(id) &&
      vinculo !== 'Freelancer' &&
      lotacaoDe.has(id) &&
      admissao < somarDias(hoje, -MAIS_ANTIGA - 7),
  )
  // Two periods clash when each starts before the other is over. An example of two days from the
  // 10th covers the 10th and 11th: holidays starting on the 11th drop it, on the 12th they do not.
  const foraDasFerias = ({ pessoa, de, dias }: Exemplo) =>
    !feriasDe.get(pessoa.id)?.some(({ inicio, fim }) => inicio < somarDias(de, dias) && de <= fim)
  // People without holidays come first, so the one who receives the four Monday and Friday
  // certificates is, if possible, someone who loses none of them to foraDasFerias.
  const doAno = exemplosDoAno(
    hoje,
    veteranos.toSorted((a, b) => Number(feriasDe.has(a.id)) - Number(feriasDe.has(b.id))),
  )
  const acidentes = zerados
    .filter(({ motivo }) => motivo === 'inss-acidente')
    .map(periodo => acidente(periodo, pessoas.find(({ id }) => id === periodo.funcionarioId)!))
  // Accidents skip the holiday filter, but their people need an active posting just the same.
  const dias = [...doAno.filter(foraDasFerias), ...acidentes].flatMap(exemplo =>
    diasDoExemplo(exemplo, lotacaoDe.get(exemplo.pessoa.id)!.postoId),
  )
  const detalhes = [...acervo<DetalheDaOcorrencia>('ocorrencias_detalhe'), ...dias.map(({ detalhe }) => detalhe)]
  // Only people whose status already agrees with their holidays and zeroed periods are marked as
  // automatic.
  const daRotina = pessoas.filter(
    ({ id, status }) => status === situacaoPelosRegistros(feriasDe.get(id) ?? [], zeradosDe.get(id) ?? [], hoje),
  )
  return [
    ...dias.flatMap(({ fato, detalhe }) => [documento('ocorrencias', fato), documento('ocorrencias_detalhe', detalhe)]),
    ...comprovantes(detalhes),
    ...saudeDosAtestados(detalhes, acervo<CadastroDeSaude>(COLECAO_CADASTROS_SAUDE)),
    ...daRotina.map(({ id, status }) => documento('funcionarios', { id, situacaoAutomatica: status })),
  ]
}

export const parte: ParteDaDemonstracao = { depoisDe: ['ponto', 'escalas/zerar', 'afastamentos/saude'], gerar }
