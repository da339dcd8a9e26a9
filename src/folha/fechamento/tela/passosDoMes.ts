/*
 * Works out how far a month has got in its closing, as a numbered list of steps with a state, a
 * summary and the actions on offer. passosDoMes follows the order of the eSocial catalogue and
 * looks up in PASSOS the title and the function that judges each step. Those functions are pure:
 * each reads the same MesNoGoverno and returns an Andamento, without looking at the result of the
 * steps before it. Two steps come from the closed payroll, the others from eSocial events, the
 * competence record or its conference.
 */
import { type AmbienteDoEsocial, textosDoAmbiente } from '@/cadastro/esocial/ambiente'
import { PASSOS_DO_FECHAMENTO_ESOCIAL } from '@/cadastro/esocial/catalogoDeEventos'
import {
  type CompetenciaDoEsocial,
  contarEventos,
  ehEnsaio,
  situacoesDaCompetencia,
} from '@/cadastro/esocial/competencia'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Tom } from '@/data/ui/avisos/Selo'
import { diferencasForaDaTolerancia } from '@/esocial/mes/textosDaConferencia'
import type { EventoEsocial } from '@/esocial/tipos'
import { type CabecalhoDaFolha, pessoasDaFolha, pessoasReabertasDaFolha } from '../../folhaFechada'

/**
 * The tone is checked against Tom by satisfies, while as const keeps the keys literal so that
 * Andamento can accept only these states.
 */
export const ESTADOS_DO_PASSO = {
  feito: { rotulo: 'Feito', tom: 'ok' },
  andamento: { rotulo: 'Em andamento', tom: 'info' },
  atencao: { rotulo: 'Pede atenção', tom: 'atencao' },
  pendente: { rotulo: 'A fazer', tom: 'neutro' },
  oculto: { rotulo: 'Com o DP', tom: 'neutro' },
} as const satisfies Record<string, { rotulo: string; tom: Tom }>

export type AcaoDoPasso = 'gerarMes' | 'aprovar' | 'corrigir' | 'fecharMes' | 'reabrirMes'

/**
 * quem and em go together: the paper prints the date only when there is an author. acoes is absent
 * or empty when the step offers nothing to do.
 */
interface Andamento {
  estado: keyof typeof ESTADOS_DO_PASSO
  resumo: string
  quem?: string | null
  em?: string | null
  acoes?: AcaoDoPasso[]
}

export interface PassoDoMes extends Andamento {
  numero: number
  titulo: string
}

/**
 * Null eventos means the reader may not see them, whereas an empty list means nothing was sent.
 * The first yields "oculto", the second "pendente", so the two must not be merged.
 */
export interface MesNoGoverno {
  fechamento: CabecalhoDaFolha | null
  registro?: CompetenciaDoEsocial
  /** Nulos para quem não lê o eSocial. */
  ambiente: AmbienteDoEsocial | null
  eventos: readonly EventoEsocial[] | null
  /** Os das tabelas e dos vínculos, de qualquer mês: sem eles o governo recusa a folha. */
  cadastrosEmAberto: readonly EventoEsocial[]
}

export const NADA_ENVIADO = 'nada enviado'
export const SO_O_DP_VE = 'só Admin e RH veem os envios ao eSocial'
/**
 * Shared by the steps that depend on eSocial reading, so that a person without access sees neither
 * counts nor actions.
 */
const SO_O_DP: Andamento = { estado: 'oculto', resumo: SO_O_DP_VE }

function daFolha({ fechamento }: MesNoGoverno): Andamento {
  if (!fechamento) return { estado: 'pendente', resumo: 'ainda aberta: feche na Pré-folha' }
  const { reabertaEm, reabertaPor, fechadaEm, fechadaPor, totalLiquidoCentavos } = fechamento
  // A reopened month is settled before anything else. Its people and net total belong to the
  // closing that was undone, so they are left out and the author shown is the one who reopened.
  if (reabertaEm) return { estado: 'atencao', resumo: 'reaberta: feche de novo', quem: reabertaPor, em: reabertaEm }
  // People can be reopened one by one while the month stays closed. Two of them turn the step to
  // "atencao" and replace the headcount and net total in the summary; with none the step is
  // "feito".
  const reabertas = pessoasReabertasDaFolha(fechamento).length
  const resumo = reabertas
    ? `${pluralizar(reabertas, 'pessoa reaberta espera', 'pessoas reabertas esperam')} fechar de novo`
    : `${pluralizar(pessoasDaFolha(fechamento), 'pessoa', 'pessoas')}, líquido de ${formatarCentavos(totalLiquidoCentavos)}`
  return { estado: reabertas ? 'atencao' : 'feito', resumo, quem: fechadaPor, em: fechadaEm }
}

/** A Pré-folha não fecha o que o checkup impede. */
const daRevisao = ({ fechamento }: MesNoGoverno): Andamento =>
  fechamento && !fechamento.reabertaEm
    ? { estado: 'feito', resumo: 'o checkup deixou fechar' }
    : { estado: 'pendente', resumo: 'o checkup da Pré-folha diz o que falta' }

function dosCadastros({ ambiente, cadastrosEmAberto }: MesNoGoverno): Andamento {
  if (!ambiente) return SO_O_DP
  if (ambiente === 'desligado') return { estado: 'pendente', resumo: 'o eSocial está desligado para esta empresa' }
  // The total includes the refused ones. With four open events, one of them refused, the summary
  // counts four waiting and one refused, and the state is "atencao". With none refused it would be
  // "andamento", and with an empty list "feito".
  const total = cadastrosEmAberto.length
  const recusados = cadastrosEmAberto.filter(({ situacao }) => situacao === 'rejeitado').length
  // recusados is 0 when nothing was refused, and the Boolean filter drops that 0 so it does not
  // reach the text.
  const resumo = [
    `ambiente: ${textosDoAmbiente[ambiente].texto}`,
    total
      ? pluralizar(total, 'evento espera o aceite do governo', 'eventos esperam o aceite do governo')
      : 'nada em aberto',
    recusados && pluralizar(recusados, 'recusado', 'recusados'),
  ]
    .filter(Boolean)
    .join(' · ')
  if (recusados) return { estado: 'atencao', resumo, acoes: ['corrigir'] }
  return { estado: total ? 'andamento' : 'feito', resumo }
}

/**
 * Sending needs a payroll closed here and a competence open on the government side. A month with
 * no record yet counts as "aberta", since the first send happens before any record exists; states
 * in between, such as one being processed, refuse.
 */
const aceitaEnvios = ({ fechamento, registro }: MesNoGoverno): boolean =>
  !!fechamento && !fechamento.reabertaEm && ['aberta', 'reaberta'].includes(registro?.situacao ?? 'aberta')

/**
 * Builds the judge for one event code, with the action that moves that code forward. S-1200 and
 * S-1210 share the counting and differ just in code and action.
 */
const dosEventos =
  (codigo: 'S-1200' | 'S-1210', oQueFazer: AcaoDoPasso) =>
  (mes: MesNoGoverno): Andamento => {
    const { eventos } = mes
    if (!eventos) return SO_O_DP
    const { total, aceitos, aCaminho, recusados } = contarEventos(eventos, codigo)
    // People held back have no event in the count, so they come from the record instead. Without
    // them, 5 of 5 accepted would look complete while someone was still left out.
    const retidos = mes.registro?.retidos?.[codigo]
    const resumo = [
      total ? `${aceitos} de ${total} com o aceite do governo` : NADA_ENVIADO,
      aCaminho && `${aCaminho} a caminho (veja na Central do eSocial)`,
      recusados && pluralizar(recusados, 'evento recusado', 'eventos recusados'),
      retidos &&
        `${pluralizar(retidos, 'pessoa ficou', 'pessoas ficaram')} de fora por pendência ("Gerar o mês" diz qual)`,
    ]
      .filter(Boolean)
      .join(' · ')
    // Correcting is offered even when the month no longer accepts sends; the action to generate or
    // approve depends on aceitaEnvios.
    const acoes: AcaoDoPasso[] = [
      ...(recusados ? ['corrigir' as const] : []),
      ...(aceitaEnvios(mes) ? [oQueFazer] : []),
    ]
    // The order matters. Held or refused people win over an empty total, so a month where everyone
    // was held shows "atencao" and not "pendente". After that, 3 of 5 accepted is "andamento" and
    // 5 of 5 is "feito".
    if (retidos || recusados) return { estado: 'atencao', resumo, acoes }
    if (!total) return { estado: 'pendente', resumo, acoes }
    return { estado: aceitos === total ? 'feito' : 'andamento', resumo, acoes }
  }

function dosPagamentos(mes: MesNoGoverno): Andamento {
  // The author here is whoever informed the payment day, not whoever sent the events.
  const { pagamentoEm, pagamentoInformadoPor: quem, pagamentoInformadoEm: em } = mes.fechamento ?? {}
  const envios = dosEventos('S-1210', 'aprovar')(mes)
  const dia = pagamentoEm ? `pagamento em ${diaBr(pagamentoEm)}` : 'dia do pagamento não informado'
  // The spread comes first so that the summary can be prefixed with the payment day. State and
  // actions stay those of the S-1210 events, so an informed day alone does not complete the step.
  return { ...envios, resumo: `${dia} · ${envios.resumo}`, ...(pagamentoEm && { quem, em }) }
}

/**
 * A situation without a label is shown as its raw code, so the screen still says something.
 */
export const situacaoNoGoverno = (registro: CompetenciaDoEsocial | undefined): string =>
  registro ? (situacoesDaCompetencia[registro.situacao]?.rotulo ?? registro.situacao) : NADA_ENVIADO

function doFechamentoNoGoverno(mes: MesNoGoverno): Andamento {
  const { registro } = mes
  const resumo = situacaoNoGoverno(registro)
  // A closed month offers only reopening. In the other situations closing is offered while
  // aceitaEnvios holds, so a month being processed shows "andamento" with no action.
  if (registro?.situacao === 'fechada') return { estado: 'feito', resumo, acoes: ['reabrirMes'] }
  return { estado: registro ? 'andamento' : 'pendente', resumo, ...(aceitaEnvios(mes) && { acoes: ['fecharMes'] }) }
}

const daConferencia =
  (parte: 'trabalhador' | 'empresa') =>
  ({ registro }: MesNoGoverno): Andamento => {
    // Each part is judged separately, because the totals per person and those of the company may
    // be present at different times.
    const conferida = registro?.conferencia?.[parte]
    if (!conferida) return { estado: 'pendente', resumo: 'o governo ainda não devolveu os totais' }
    // Only the chosen part is passed on, which keeps a difference in the company totals from
    // marking the step about people, and the reverse.
    const fora = diferencasForaDaTolerancia({ [parte]: conferida })
    if (!fora.length) return { estado: 'feito', resumo: 'a folha bate com o governo' }
    return { estado: 'atencao', resumo: pluralizar(fora.length, 'diferença com o governo', 'diferenças com o governo') }
  }

function dasGuias({ registro, ambiente }: MesNoGoverno): Andamento {
  const guias = registro?.conferencia?.guias
  // Both conditions are required. A reopened month goes back to "pendente" even if its record
  // still carries government guides, because those no longer describe a closed month.
  if (registro?.situacao !== 'fechada' || guias?.origem !== 'governo')
    return { estado: 'pendente', resumo: 'o governo as calcula quando o mês fecha no eSocial' }
  const { dctfweb, fgtsCentavos } = guias
  const oQueSeFaz = ehEnsaio(ambiente) ? 'de um ensaio: não se pagam' : 'a pagar até o prazo de cada uma'
  return {
    estado: 'feito',
    resumo: `DCTFWeb de ${formatarCentavos(dctfweb.totalCentavos)} e FGTS de ${formatarCentavos(fgtsCentavos)}, ${oQueSeFaz}`,
  }
}

type Passo = (typeof PASSOS_DO_FECHAMENTO_ESOCIAL)[number]

/**
 * Keyed by the entries of the catalogue, so a new step there needs an entry here. The order of
 * these keys has no effect on the screen.
 */
const PASSOS: Readonly<Record<Passo, [titulo: string, (mes: MesNoGoverno) => Andamento]>> = {
  folha_conferida: ['Conferir a folha', daRevisao],
  folha_fechada: ['Fechar a folha', daFolha],
  cadastros_em_dia: ['Pôr os cadastros em dia no eSocial', dosCadastros],
  remuneracoes_enviadas: ['Enviar as remunerações (S-1200)', dosEventos('S-1200', 'gerarMes')],
  pagamentos_enviados: ['Enviar os pagamentos (S-1210)', dosPagamentos],
  conferencia_trabalhador: ['Conferir os totais de cada pessoa', daConferencia('trabalhador')],
  fechamento_enviado: ['Fechar o mês no eSocial (S-1299)', doFechamentoNoGoverno],
  conferencia_empresa: ['Conferir os totais da empresa', daConferencia('empresa')],
  guias: ['Receber as guias', dasGuias],
}

export const passosDoMes = (mes: MesNoGoverno): PassoDoMes[] =>
  PASSOS_DO_FECHAMENTO_ESOCIAL.map((passo, i) => {
    const [titulo, andamento] = PASSOS[passo]
    return { numero: i + 1, titulo, ...andamento(mes) }
  })
