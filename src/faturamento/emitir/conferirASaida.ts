import type { Cliente, Empresa } from '@/cadastro/tipos'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { naData } from '@/data/passado/passado'
import { comInicialMaiuscula, comPontoFinal } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { doClienteNoContrato } from '../cobrar/doClienteNoContrato'
import { doMaisNovo, type EncerramentoDeContrato, ultimoDiaDeServico, vigoraNoMes } from '../contratos/contratoSituacao'
import { NOUTRO_SISTEMA } from '../contratos/mesesPendentes'
import { diaDeCalendarioOuVazio } from '../contratos/valorDoMes'
import { avisoDoValorAceito } from '../contratos/valoresAceitos'
import { brutoDaFatura } from '../fatura/dinheiroDaFatura'
import type { ControleDoFaturamento } from '../fechamento/controle'
import { avisoDaEmpresaFechada } from '../fiscal/empresaFechada'
import { avisoDoRegimeNovo } from '../fiscal/regimeNovo'
import { avisoDoMesForaDoContrato } from '../medir/montarMedicao'
import { textoDaComparacao } from '../retencoes/lei/compararComALei'
import { problemasDaRegraDeRetencao } from '../retencoes/regra'
import type { AchadoDaAuditoria, Contrato, Fatura, RetencoesDaFatura } from '../tipos'
import { avisoDeOutraEmpresa, avisoDoContratoQueAPrevistaNaoSeguiu, FORA_DA_VIGENCIA } from './fontesDoMes'
import { cobradaNoutroSistema } from './inicioDoFaturamento'
import type { retencoesDaEmissao } from './retencoesDaEmissao'

/**
 * O que o achado pede a quem emite: a "recusada" não sai; a "justificada" mostra-se antes e, numa fatura que não passa pela lista do
 * mês, pede a razão por escrito; a "mostrada" só se mostra antes; a "dita" lê-se também na resposta; a "anotada", só na lista do mês.
 */
export type ComoSai = 'recusada' | 'justificada' | 'mostrada' | 'dita' | 'anotada'

export interface AchadoDaSaida extends AchadoDaAuditoria {
  como: ComoSai
}

export interface DadosDaSaida {
  /** Como era no mês da fatura, e até ao dia em que se encerrou. */
  contrato: Contrato
  /** O do contrato. */
  cliente?: Pick<Cliente, 'status'> | null
  /** Os do contrato. */
  encerramentos?: readonly EncerramentoDeContrato[]
  hoje: Dia
  /** O que se retém, contado agora. Nula na que já recebeu dinheiro, que fica com o que então se reteve. */
  conta: ReturnType<typeof retencoesDaEmissao> | null
  /** As da medição contaram-se ao fechá-la: da conta de agora só se lê o que ainda não se sabe, e se já daria outra coisa. */
  retencoesCongeladas?: Pick<RetencoesDaFatura, 'totalRetidoCentavos'>
  empresas: ReadonlyMap<string, Empresa>
  /** As do contrato. */
  faturas: readonly Fatura[]
  cfgFat?: ControleDoFaturamento | null
  clienteTemAvulsa?: boolean
}

interface Saida extends DadosDaSaida {
  fatura: Fatura
  competencia: Mes
}

type Frase = string | false | null | undefined

interface Conferencia {
  tipo: string
  como: ComoSai
  /** Não se pergunta da cobrança a mais, que não é o mês do contrato. */
  soDoMes?: boolean
  ler: (saida: Saida) => Frase | readonly Frase[]
}

export const SEM_EMPRESA = 'o contrato não diz qual empresa do grupo emite a fatura'

/** A que não é de contrato nenhum. Sem empresa, teria o número de outra sequência, e o cliente receberia duas iguais. */
export const avulsaSemEmpresa = ({ empresaId }: Pick<Fatura, 'empresaId'>): Frase =>
  !empresaId && 'a fatura não diz qual empresa do grupo a emite — corrija-a e escolha a empresa'

const HOJE_EM_DIANTE = '9999-12-31'

/** O que o cliente exige na fatura, como o número do empenho: sem isso, ele devolve-a. Não se põe na de quem o contrato já teve. */
export function instrucoesParaFaturar(contrato: Contrato): string[] {
  const doCliente = doClienteNoContrato(naData(contrato, HOJE_EM_DIANTE), contrato.clienteId)
  const instrucoes = doCliente?.faturamento?.observacoes?.trim()
  return instrucoes ? [`para faturar, o contrato diz: ${instrucoes}`] : []
}

/** De outro regime, o cliente retém outros tributos: compara-se com a última que ele recebeu. */
function regimeNovo({ fatura, competencia, faturas, empresas }: Saida): Frase {
  const [anterior] = faturas
    .filter(outra => faturaEmitidaOuPaga(outra) && !!outra.competencia && outra.competencia < competencia)
    .sort((a, b) => b.competencia!.localeCompare(a.competencia!))
  const daEmpresa = (id = '') => empresas.get(id) ?? null
  return (
    anterior &&
    avisoDoRegimeNovo(
      { competencia, empresa: daEmpresa(fatura.empresaId) },
      { competencia: anterior.competencia!, empresa: daEmpresa(anterior.empresaId || fatura.empresaId) },
    )
  )
}

/** A que ainda não existe nasce como o contrato está. */
const deixouDeSeguirOContrato = ({ fatura, contrato, competencia, hoje }: Saida): Frase =>
  !!fatura.id &&
  fatura.origem === 'recorrencia' &&
  avisoDoContratoQueAPrevistaNaoSeguiu({ contrato, competencia, hoje }, fatura)

function foraDaVigencia({ fatura, contrato, competencia }: Saida): Frase {
  if (fatura.medicaoId) return avisoDoMesForaDoContrato({ competencia }, contrato)
  return fatura.origem !== 'recorrencia' && !vigoraNoMes(contrato, competencia) && FORA_DA_VIGENCIA
}

/** O fim que se notificou, e ninguém confirmou ainda. */
function fimNotificado(encerramentos: readonly EncerramentoDeContrato[]): Dia | '' {
  const [ultimo] = doMaisNovo(encerramentos)
  return ultimo?.tipo === 'notificado' ? diaDeCalendarioOuVazio(ultimo.dataEfeito) : ''
}

/** O fim notificado só corta o que se cobra quando alguém o confirma: até lá, o mês sairia inteiro, se a vigência não o corta já. */
function fimPorConfirmar({ encerramentos = [], contrato, competencia }: Saida): Frase {
  const fim = fimNotificado(encerramentos)
  const ate = diaDeCalendarioOuVazio(contrato.vigenciaFim) || ultimoDiaDoMes(competencia)
  return (
    !!fim &&
    fim < ate &&
    fim < ultimoDiaDoMes(competencia) &&
    `o encerramento foi notificado para ${diaBr(fim)}, e falta confirmá-lo — confirme-o, ou volte atrás, antes de emitir`
  )
}

/**
 * Quem deixou de contratar pode só ter ficado inativo: o contrato não acaba com isso, e continuaria a cobrar-se dele. Se já se disse
 * quando acaba, até lá o serviço deve-se.
 */
function clienteInativo({ cliente, contrato, encerramentos = [], hoje }: Saida): Frase {
  const fim = diaDeCalendarioOuVazio(contrato.vigenciaFim)
  const sabeSeOFim = (!!fim && fim < hoje) || !!ultimoDiaDeServico(encerramentos) || !!fimNotificado(encerramentos)
  return (
    cliente?.status === 'Inativo' &&
    !sabeSeOFim &&
    'o cliente está inativo no cadastro, e o contrato dele continua — se o serviço acabou, encerre-o'
  )
}

/** Entretanto registou-se a alíquota da cidade, ou corrigiu-se o que o contrato retém. */
function outraRetencaoAgora({ conta, retencoesCongeladas }: Saida): Frase {
  if (!conta || conta.bloqueio || !retencoesCongeladas) return null
  const { totalRetidoCentavos } = retencoesCongeladas
  const agora = conta.gravadas?.totalRetidoCentavos ?? 0
  return (
    agora !== totalRetidoCentavos &&
    `a medição retém ${formatarCentavos(totalRetidoCentavos)}, como no dia em que se fechou, e hoje reteria ${formatarCentavos(agora)}: para a mudar, reabra-a e feche-a de novo antes de a faturar`
  )
}

const CONFERENCIAS: readonly Conferencia[] = [
  { tipo: 'retencao-por-saber', como: 'dita', ler: ({ conta }) => conta?.pendencias },
  { tipo: 'retencao-congelada', como: 'dita', ler: outraRetencaoAgora },
  { tipo: 'instrucoes', como: 'dita', ler: ({ contrato }) => instrucoesParaFaturar(contrato) },
  {
    tipo: 'sem-cliente',
    como: 'recusada',
    ler: ({ fatura }) => !fatura.clienteId?.trim() && 'o contrato não diz quem é o cliente',
  },
  { tipo: 'sem-empresa', como: 'recusada', ler: ({ fatura }) => !fatura.empresaId && SEM_EMPRESA },
  {
    tipo: 'regra-ilegivel',
    como: 'recusada',
    ler: ({ conta, retencoesCongeladas, contrato }) =>
      conta && !retencoesCongeladas && problemasDaRegraDeRetencao(contrato),
  },
  {
    tipo: 'retencao-sem-conta',
    como: 'recusada',
    ler: ({ conta, retencoesCongeladas }) => !retencoesCongeladas && conta?.bloqueio,
  },
  {
    tipo: 'outro-sistema',
    como: 'recusada',
    soDoMes: true,
    ler: ({ fatura, cfgFat }) => cobradaNoutroSistema(fatura, cfgFat) && NOUTRO_SISTEMA,
  },
  { tipo: 'iss-da-cidade', como: 'justificada', ler: ({ conta }) => conta?.issPorConferir },
  {
    tipo: 'valor-aceito',
    como: 'justificada',
    soDoMes: true,
    ler: ({ fatura, contrato, competencia }) => avisoDoValorAceito(contrato, competencia, brutoDaFatura(fatura)),
  },
  {
    tipo: 'outra-empresa',
    como: 'justificada',
    soDoMes: true,
    ler: ({ fatura, contrato }) => avisoDeOutraEmpresa(contrato, fatura),
  },
  { tipo: 'contrato-mudou', como: 'justificada', soDoMes: true, ler: deixouDeSeguirOContrato },
  {
    tipo: 'empresa-fechada',
    como: 'mostrada',
    ler: ({ fatura, empresas, competencia }) =>
      avisoDaEmpresaFechada(empresas.get(fatura.empresaId ?? '') ?? null, competencia),
  },
  { tipo: 'fim-por-confirmar', como: 'mostrada', soDoMes: true, ler: fimPorConfirmar },
  { tipo: 'cliente-inativo', como: 'mostrada', soDoMes: true, ler: clienteInativo },
  { tipo: 'regime-novo', como: 'mostrada', soDoMes: true, ler: regimeNovo },
  { tipo: 'fora-da-vigencia', como: 'mostrada', soDoMes: true, ler: foraDaVigencia },
  {
    tipo: 'avulsa-do-cliente',
    como: 'anotada',
    ler: ({ clienteTemAvulsa }) =>
      clienteTemAvulsa && 'possível duplicidade: o cliente já tem fatura sem contrato neste mês',
  },
  {
    tipo: 'lei-difere',
    como: 'anotada',
    ler: ({ conta, retencoesCongeladas }) => conta && !retencoesCongeladas && textoDaComparacao(conta.comparacao),
  },
]

/** A cobrança a mais nunca pergunta nada por aqui: a triagem já pede porque se cobra. */
const comoSai = (como: ComoSai, { adicional }: Fatura): ComoSai =>
  adicional && (como === 'justificada' || como === 'mostrada') ? 'anotada' : como

/** O que a fatura de um contrato tem de errado, ou de notável, antes de sair: todas as maneiras de a emitir perguntam aqui. */
export function conferirASaida(fatura: Fatura, dados: DadosDaSaida): AchadoDaSaida[] {
  const saida = { ...dados, fatura, competencia: fatura.competencia ?? '' }
  return CONFERENCIAS.filter(({ soDoMes }) => !soDoMes || !fatura.adicional).flatMap(({ tipo, como, ler }) =>
    [ler(saida)].flat().flatMap(texto => (texto ? { tipo, texto, como: comoSai(como, fatura) } : [])),
  )
}

const textosDe =
  (...quais: ComoSai[]) =>
  (achados: readonly AchadoDaSaida[]): string[] =>
    achados.filter(({ como }) => quais.includes(como)).map(({ texto }) => texto)

export const recusas = textosDe('recusada')
/** O que quem emite lê antes: ao lado da linha, ou numa pergunta. */
export const mostradas = textosDe('justificada', 'mostrada')
export const ditas = textosDe('dita')
export const naLista = textosDe('justificada', 'mostrada', 'dita', 'anotada')

/** Numa resposta, cada achado é uma frase inteira. */
export const emFrase = (texto: string): string => comInicialMaiuscula(comPontoFinal(texto))

export const naoSaiPorque = (motivos: readonly string[]): string => `Não sai: ${comPontoFinal(motivos.join('; '))}`

/** A mesma razão pode vir da comparação com a última fatura, do que a rotina já achara e do que se confere à saída. */
export const semRepetir = <T extends AchadoDaAuditoria>(achados: readonly T[]): T[] => [
  ...new Map(achados.map(um => [um.texto, um])).values(),
]
