import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Tom } from '@/data/ui/avisos/Selo'
import { type AmbienteDoEsocial, textosDoAmbiente } from '@/esocial/ambiente'
import { type CompetenciaDoEsocial, contarEventos, situacoesDaCompetencia } from '@/esocial/mes/competencia'
import { diferencasForaDaTolerancia } from '@/esocial/mes/textosDaConferencia'
import type { EventoEsocial } from '@/esocial/tipos'
import { type CabecalhoDaFolha, pessoasDaFolha, pessoasReabertasDaFolha } from '../../folhaFechada'

export const ESTADOS_DO_PASSO = {
  feito: { rotulo: 'Feito', tom: 'ok' },
  andamento: { rotulo: 'Em andamento', tom: 'info' },
  atencao: { rotulo: 'Pede atenção', tom: 'atencao' },
  pendente: { rotulo: 'A fazer', tom: 'neutro' },
  oculto: { rotulo: 'Com o DP', tom: 'neutro' },
} as const satisfies Record<string, { rotulo: string; tom: Tom }>

interface Andamento {
  estado: keyof typeof ESTADOS_DO_PASSO
  resumo: string
  quem?: string | null
  em?: string | null
  acao?: 'gerarMes' | 'aprovar' | 'corrigir' | 'fecharMes' | 'reabrirMes'
}

export interface PassoDoMes extends Andamento {
  numero: number
  titulo: string
}

export interface MesNoGoverno {
  fechamento: CabecalhoDaFolha | null
  registro?: CompetenciaDoEsocial
  /** Nulos para quem não lê o eSocial. */
  ambiente: AmbienteDoEsocial | null
  eventos: readonly EventoEsocial[] | null
}

export const NADA_ENVIADO = 'nada enviado'
const SO_O_DP: Andamento = { estado: 'oculto', resumo: 'só Admin e RH veem os envios ao eSocial' }

function daFolha({ fechamento }: MesNoGoverno): Andamento {
  if (!fechamento) return { estado: 'pendente', resumo: 'ainda aberta: feche na Pré-folha' }
  const { reabertaEm, reabertaPor, fechadaEm, fechadaPor, totalLiquidoCentavos } = fechamento
  if (reabertaEm) return { estado: 'atencao', resumo: 'reaberta: feche de novo', quem: reabertaPor, em: reabertaEm }
  const reabertas = pessoasReabertasDaFolha(fechamento).length
  const resumo = reabertas
    ? `${pluralizar(reabertas, 'pessoa reaberta espera', 'pessoas reabertas esperam')} fechar de novo`
    : `${pluralizar(pessoasDaFolha(fechamento), 'pessoa', 'pessoas')}, líquido de ${formatarCentavos(totalLiquidoCentavos)}`
  return { estado: reabertas ? 'atencao' : 'feito', resumo, quem: fechadaPor, em: fechadaEm }
}

function doPagamento({ fechamento }: MesNoGoverno): Andamento {
  if (!fechamento?.pagamentoEm) return { estado: 'pendente', resumo: 'dia não informado' }
  const { pagamentoEm, pagamentoInformadoPor: quem, pagamentoInformadoEm: em } = fechamento
  return { estado: 'feito', resumo: `pagamento em ${diaBr(pagamentoEm)}`, quem, em }
}

function doAmbiente({ ambiente }: MesNoGoverno): Andamento {
  if (!ambiente) return SO_O_DP
  if (ambiente === 'desligado') return { estado: 'pendente', resumo: 'desligado para esta empresa' }
  return { estado: 'feito', resumo: `ambiente: ${textosDoAmbiente[ambiente].texto}` }
}

const aceitaEnvios = ({ fechamento, registro }: MesNoGoverno): boolean =>
  !!fechamento && !fechamento.reabertaEm && ['aberta', 'reaberta'].includes(registro?.situacao ?? 'aberta')

const dosEventos =
  (codigo: 'S-1200' | 'S-1210', oQueFazer: Andamento['acao']) =>
  (mes: MesNoGoverno): Andamento => {
    const { eventos } = mes
    const acao = aceitaEnvios(mes) ? oQueFazer : undefined
    if (!eventos) return SO_O_DP
    const { total, aceitos, aCaminho } = contarEventos(eventos, codigo)
    const retidos = mes.registro?.retidos?.[codigo]
    const resumo = [
      total ? `${aceitos} de ${total} com o aceite do governo` : NADA_ENVIADO,
      aCaminho && `${aCaminho} a caminho (veja na Central do eSocial)`,
      retidos &&
        `${pluralizar(retidos, 'pessoa ficou', 'pessoas ficaram')} de fora por pendência ("Gerar o mês" diz qual)`,
    ]
      .filter(Boolean)
      .join(' · ')
    if (retidos) return { estado: 'atencao', resumo, acao }
    if (!total) return { estado: 'pendente', resumo, acao }
    return { estado: aceitos === total ? 'feito' : 'andamento', resumo, acao }
  }

function dasRecusas({ eventos }: MesNoGoverno): Andamento {
  if (!eventos) return SO_O_DP
  const daFolha = ['S-1200', 'S-1210'].map(codigo => contarEventos(eventos, codigo))
  if (daFolha.every(({ total }) => !total)) return { estado: 'pendente', resumo: NADA_ENVIADO }
  const recusados = daFolha.reduce((soma, contagem) => soma + contagem.recusados, 0)
  if (!recusados) return { estado: 'feito', resumo: 'nenhuma recusa' }
  return { estado: 'atencao', resumo: pluralizar(recusados, 'evento recusado', 'eventos recusados'), acao: 'corrigir' }
}

export const situacaoNoGoverno = (registro: CompetenciaDoEsocial | undefined): string =>
  registro ? (situacoesDaCompetencia[registro.situacao]?.rotulo ?? registro.situacao) : NADA_ENVIADO

function doFechamentoNoGoverno(mes: MesNoGoverno): Andamento {
  const { registro } = mes
  const resumo = situacaoNoGoverno(registro)
  if (registro?.situacao === 'fechada') return { estado: 'feito', resumo, acao: 'reabrirMes' }
  return { estado: registro ? 'andamento' : 'pendente', resumo, ...(aceitaEnvios(mes) && { acao: 'fecharMes' }) }
}

function daConferencia({ registro }: MesNoGoverno): Andamento {
  const { trabalhador, empresa } = registro?.conferencia ?? {}
  if (!trabalhador && !empresa) return { estado: 'pendente', resumo: 'o governo ainda não devolveu os totais' }
  const fora = diferencasForaDaTolerancia(registro?.conferencia)
  if (!fora.length) return { estado: 'feito', resumo: 'a folha bate com o governo' }
  return { estado: 'atencao', resumo: pluralizar(fora.length, 'diferença com o governo', 'diferenças com o governo') }
}

const PASSOS: [titulo: string, (mes: MesNoGoverno) => Andamento][] = [
  ['Fechar a folha', daFolha],
  ['Informar o dia do pagamento', doPagamento],
  ['Ligar o eSocial', doAmbiente],
  ['Enviar as remunerações (S-1200)', dosEventos('S-1200', 'gerarMes')],
  ['Enviar os pagamentos (S-1210)', dosEventos('S-1210', 'aprovar')],
  ['Corrigir as recusas', dasRecusas],
  ['Fechar o mês no eSocial (S-1299)', doFechamentoNoGoverno],
  ['Conferir os totais do governo', daConferencia],
]

export const passosDoMes = (mes: MesNoGoverno): PassoDoMes[] =>
  PASSOS.map(([titulo, andamento], i) => ({ numero: i + 1, titulo, ...andamento(mes) }))
