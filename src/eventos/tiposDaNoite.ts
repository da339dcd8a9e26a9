import type { Instante } from '@nuvem/comum/valores'
import type { Dia, Mes } from '@/data/calendario/dias'
import type { CarimboDaConciliacao, MarcasDaConciliacao } from '@/data/lancamentos/conciliacao'
import type { CarimboEntreEmpresas } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import type { ReciboDoLote } from './recibo/inss'
import type { AutorizacaoDeTroca, EmissoraNoPapel } from './tipos'

export type PagamentoDaPresenca = 'pendente' | 'em_remessa' | 'pago'

export interface PassoDoPagamento {
  em: string
  acao: 'devolvida' | 'paga_manual' | 'desfeita'
  remessaId: string
  nsa: number
  etiqueta: string
  porNome: string
  porId: string | null
  motivo: string
}

/** Coleção `eventos_presencas`: uma por pessoa e noite, com o id de `idDaPresenca`. */
export interface PresencaDeEvento {
  id: string
  eventoId: string
  localId: string
  localNome: string
  /** O dia em que a noite começou. */
  data: Dia
  clienteId: string | null
  prestadorId: string
  prestadorNome: string
  cpf: string
  funcao: string
  /** Quem não pode ver valores não recebe este campo nem os outros de dinheiro. */
  diariaCentavos?: number
  diariaOrigem?: 'cadastro' | 'vaga'
  entradaEm: string
  saidaEm: string | null
  entradaGeo: { lat: number; lng: number } | null
  /** 1 menos a distância entre os rostos. */
  confiancaFacial?: number
  foraDaEscala: boolean
  /** O servidor escreve: o que o cadastro de hoje diria a um check-in que chegou depois. */
  paraConferir?: string[]
  cnvVencidaNoCheckin?: true
  checkinPorCpf?: true
  saidaPorCpf?: true
  fotoSuspeita?: true
  /** Digitou o CPF, à entrada ou à saída, e a câmera não deu foto nenhuma. */
  cpfSemFoto?: true

  lancadaPelaCoordenacao?: true
  lancadaPor?: string
  lancadaPorId?: string | null
  lancadaEm?: string
  lancadaMotivo?: string
  saidaJustificada?: string | null
  saidaJustificadaPor?: string | null
  saidaJustificadaEm?: string | null
  funcaoCorrigidaDe?: string
  funcaoCorrigidaPor?: string
  funcaoCorrigidaEm?: string

  /** Ausente vale "pendente". */
  pagamento?: PagamentoDaPresenca
  pagoEm?: string | null
  remessaId?: string | null
  /** Mandada ou paga de novo, mas o banco pagou o primeiro Pix: é dele que ela fica paga se sair da segunda. */
  remessaQueJaPagou?: string | null
  /** O arquivo de onde saiu, cancelado ou apagado aqui: falta alguém dizer que o banco não o pagou assim mesmo. */
  arquivoCancelado?: { remessaId: string; nsa: number } | null
  /** Até este dia, uma saída do banco do valor dela foi o dinheiro que voltou. */
  dinheiroVoltouEm?: Dia
  pagamentoOrigem?: 'manual'
  pagamentoConfirmadoPeloBanco?: boolean
  pagamentoRetornoMotivo?: string | null
  /** Só cresce. */
  pagamentoHistorico?: PassoDoPagamento[]
  diariaCorrigidaEm?: string
  diariaCorrigidaMotivo?: string
  diariaAnteriorCentavos?: number
  diariaAlinhadaDe?: number
  diariaAlinhadaPor?: string
  diariaAlinhadaEm?: string
  criadoEm?: Instante
  atualizadoEm?: Instante
}

export const CAMPOS_DA_DIARIA = [
  ...(['eventoId', 'localId', 'localNome', 'data', 'prestadorNome'] as const),
  ...(['diariaCentavos', 'pagamento', 'pagoEm', 'remessaId', 'arquivoCancelado', 'dinheiroVoltouEm'] as const),
] as const

/** Coleção `eventos_diarias`: o que se deve a cada pessoa por noite, sem a porta nem os documentos. */
export type DiariaDeEvento = Pick<PresencaDeEvento, 'id' | (typeof CAMPOS_DA_DIARIA)[number]>

/** Todo lugar que cria uma presença lhe dá este id: a mesma pessoa, na mesma noite, não entra duas vezes. */
export const idDaPresenca = (eventoId: string, prestadorId: string): string => `${eventoId}__${prestadorId}`

/** Coleção `eventos_fotos`: a foto que a porta tira como prova. */
export interface FotoDeConferencia {
  id: string
  eventoId: string
  localId: string
  tipo: 'entrada' | 'saida'
  prestadorId: string
  prestadorNome: string
  cpf: string
  eventoNome: string
  localNome: string
  data: Dia
  em: string
  /** Ausente, foi pelo rosto. */
  origem?: 'cpf'
  conferencia?: { veredito: string; distancia: number | null; pareceCom: string | null }
  foto: string
}

/** Coleção `eventos_fotos_em_lista`: quantas são e quais não batem, sem as imagens. */
export const CAMPOS_DA_FOTO_EM_LISTA = ['eventoId', 'localId', 'data', 'conferencia'] as const

export type FotoEmLista = Pick<FotoDeConferencia, 'id' | (typeof CAMPOS_DA_FOTO_EM_LISTA)[number]>

/** Coleção `eventos_ocorrencias`: nada se corrige, uma retificação é outro registro. */
export interface OcorrenciaDoEvento {
  id: string
  eventoId: string
  localId: string
  texto: string
  foto: string | null
  autorNome: string
  em: string
  retificaId?: string
  /** Uma classe de `TIPOS_DE_OCORRENCIA`, se quem a registrou a escolheu. */
  tipo?: string
  /** Registrada depois da noite, pelo relatório dela; `em` continua a ser a hora do fato. */
  acrescentadaDepois?: true
  registradaEm?: string
  criadoEm?: Instante
}

interface TentativaNaPorta {
  id: string
  dispositivoId?: string
  eventoId: string
  localId: string
  eventoData: Dia
  /** Horas inteiras desde 1970. */
  horaIndice: number
  ultimaEmMs: number
  atualizadoEm?: Instante
}

/** Coleção `eventos_tentativas`: as negadas da porta, somadas por hora. */
export type TentativaDePorta =
  | (TentativaNaPorta & {
      tipo: 'pessoa'
      prestadorId: string
      prestadorNome: string
      motivo: string
      acao: 'entrada' | 'saida'
      via: 'rosto' | 'cpf'
      detalhe?: string
      contagem: number
      primeiraEmMs: number
    })
  | (TentativaNaPorta & { tipo: 'aparelho'; contagem: Record<string, number>; cpfsNaoEncontrados?: string[] })

export interface ConciliacaoDoPix {
  situacao: 'pago' | 'rejeitado' | 'agendado' | null
  motivo: string
  ocorrencias: string[]
  em: string
  arquivo: string | null
  /** Quando o banco gerou o arquivo que o disse: um arquivo mais velho não muda nada. */
  geradoEm?: string
  nome: string
  dataRealISO?: Dia
  reparo?: {
    acao: 'devolvida' | 'paga_manual'
    em: string
    porNome: string
    porId: string | null
    motivo: string
    automatico?: true
    /** Já tinha sido pago, e o banco ou a pessoa devolveu o dinheiro. */
    oDinheiroVoltou?: true
    /** Se afinal não voltou, a diária saiu do caixa neste dia, e não no de quem o desfaz. */
    pagaAntesEm?: string
  }
}

/** Coleção `eventos_remessas`: um arquivo de Pix com diárias, ou, sem ele, as que alguém pagou por fora. */
export interface RemessaDeEvento {
  id: string
  data: Dia
  bancoCodigo: string
  bancoNome: string
  /** Só letras e números. */
  cnpjPagador?: string
  /** O número do arquivo nas contas do banco; zero, se não há arquivo. */
  nsa: number
  /** Nasce paga, no dia em que o dinheiro saiu; a etiqueta de cada pagamento é a própria diária. */
  semArquivo?: true
  /** O caixa em dinheiro de onde saiu. */
  contaBancariaId?: string
  totalCentavos: number
  qtdPagamentos: number
  /** Etiqueta do Pix → a chave com que ele saiu: a pessoa pode trocar a dela depois. */
  chavesPix?: Record<string, string>
  /** Etiqueta do Pix → a diária que ele paga. */
  vinculos: Record<string, string>
  /** Só dos Pix que pagam mais de uma. */
  vinculosMultiplos?: Record<string, string[]>
  eventoId: string | null
  eventoNome: string
  /** As casas das diárias: quem só alcança outras não a vê. */
  locaisIds?: string[]
  presencaIds: string[]
  /** Quanto valia cada uma, na mesma ordem: a que sai daqui ainda se corrige. As remessas antigas não o têm. */
  diariasCentavos?: number[]
  arquivo: string
  status: 'gerada' | 'cancelada' | 'paga' | 'conciliada'
  canceladaEm?: string
  /** Cancelada, e as diárias que saíram dela já têm `arquivoCancelado`. */
  diariasMarcadas?: true
  pagaEm?: string
  conciliadoEm?: string
  conciliacao?: Record<string, ConciliacaoDoPix>
  /** Etiqueta do Pix → a linha do extrato com que saiu. Ao lado de `conciliacao`, que cada retorno do banco reescreve. */
  noExtrato?: Record<string, CarimboDaConciliacao>
  /** Os meses das linhas que já a carimbaram. */
  mesesConciliados?: string[]
  recibo?: ReciboDoLote
  /** Os meses cujo INSS descontado nela se pagou por outra guia, e não por uma conta a pagar daqui. */
  inssPagoPorFora?: Mes[]
  totalBrutoCentavos?: number
  criadoEm?: Instante
}

/** O que uma noite cobra pelas pessoas de uma função. */
export interface ItemDaFaturaDeEvento {
  eventoId: string
  eventoNome: string
  data: Dia
  descricao: string
  quantidade: number
  unitarioCentavos: number
  totalCentavos: number
}

export interface RecebimentoDaFaturaDeEvento {
  em: Dia
  /** Zero quando só se deu o desconto. */
  valorCentavos: number
  /** Do que a casa contestou, e já não paga. */
  descontoCentavos?: number
  contaBancariaId?: string | null
  /** Entrou na conta de outra empresa do grupo, que fica a dever à que cobrou. */
  entreEmpresas?: CarimboEntreEmpresas
  /** Quando a fatura vencia, se ao receber se combinou outro dia para o resto. */
  venciaEm?: Dia
}

/** Coleção `eventos_faturas`: uma ou mais noites encerradas, cobradas de um contratante. */
export interface FaturaDeEvento extends MarcasDaConciliacao {
  id: string
  numero: string
  clienteId: string
  clienteNome: string
  competencia: string
  periodoDe: Dia
  periodoAte: Dia
  eventoIds: string[]
  /** As casas das noites: quem só alcança outras não a vê. */
  locaisIds?: string[]
  itens: ItemDaFaturaDeEvento[]
  subtotalCentavos: number
  descontoCentavos: number
  acrescimoCentavos: number
  totalCentavos: number
  dataEmissao: Dia
  dataVencimento: Dia
  status: 'rascunho' | 'emitida' | 'paga' | 'cancelada'
  semAceite: boolean
  observacao: string | null
  emissor: { nome: string } & Record<string, unknown>
  /** As antigas não a têm: lê-se por `recebimentosDaFaturaDeEvento`. */
  recebimentos?: RecebimentoDaFaturaDeEvento[]
  valorPagoCentavos?: number
  pagoEm?: Dia
  ultimoRecebimentoEm?: Dia
  estornos?: Fatura['estornos']
}

/**
 * Coleção `eventos_trocas`: quem entrou pela porta no lugar de outro, ou numa vaga aberta. O tablet não grava o evento:
 * deixa este registro, e o servidor põe a pessoa na equipe. O id é de `idDaTroca`.
 */
export interface TrocaNaPorta {
  id: string
  eventoId: string
  localId: string
  data: Dia
  funcao: string
  /** Nulo quando a vaga estava aberta. */
  substituidoId: string | null
  substituidoNome: string | null
  prestadorId: string
  prestadorNome: string
  autorizacao: AutorizacaoDeTroca
  em: string
  /** O servidor escreve os dois: chegou depois de o lugar ter outra pessoa, e a equipe ficou como estava; e o que conferir. */
  semLugar?: true
  paraConferir?: string[]
}

type DaTroca = Pick<TrocaNaPorta, 'eventoId' | 'substituidoId' | 'prestadorId'>

/** Dois tablets sem rede podem dar o mesmo lugar a duas pessoas, e as duas trabalharam. */
export const idDaTroca = ({ eventoId, substituidoId, prestadorId }: DaTroca): string =>
  `${eventoId}__${substituidoId ?? 'vaga'}__${prestadorId}`

/** O id que lhe dá a página antiga, ainda aberta num tablet. */
export const idAntigoDaTroca = (troca: DaTroca): string =>
  troca.substituidoId ? `${troca.eventoId}__${troca.substituidoId}` : idDaTroca(troca)

export interface PosicaoNaRota {
  lat: number
  lng: number
  em: string
}

export interface PassagemDaRota {
  localId: string
  chegadaEm: string | null
  saidaEm: string | null
  tarefas: { nome: string; feitaEm: string | null; fotoId: string | null }[]
  achados: { texto: string; fotoId: string | null; em: string }[]
}

/** Coleção `eventos_rotas_execucoes`: uma rota percorrida numa noite. */
export interface ExecucaoDaRota {
  id: string
  rotaId: string
  rotaNome: string | null
  supervisorUid: string
  supervisorNome: string
  data: Dia
  iniciadaEm: string
  finalizadaEm: string | null
  passagens: PassagemDaRota[]
  trilha: PosicaoNaRota[]
  /** Aquele em que a pessoa fez o último gesto: só a posição dele marca as chegadas e as saídas. */
  aparelho?: string
  aparelhoEm?: string
  ultimaPosicao?: PosicaoNaRota
  /** O servidor escreve: as casas das passagens. */
  locaisIds?: string[]
}

/** Coleção `eventos_rota_fotos`. */
export interface FotoDaRota {
  id: string
  execucaoId: string
  localId: string
  dataUrl: string
  em: string
  porNome: string
}

export type SituacaoDoRelatorioDaNoite = 'rascunho' | 'gerado' | 'fechado' | 'corrigindo'

export interface MudancaDoRelatorio {
  campo: string
  de: string
  para: string
}

export interface CorrecaoDoRelatorio {
  /** A versão que a correção produz. */
  versao: number
  em: string
  por: string
  porId: string | null
  motivo: string
  concluidaEm: string | null
  mudancas?: MudancaDoRelatorio[]
}

/** Coleção `eventos_fechamentos`, com o id do evento. */
export interface RelatorioDaNoite {
  id: string
  eventoId: string
  localId: string
  /** O dia da noite: a lista lê só os de um período. */
  data: Dia
  clienteId: string | null
  publicoAproximado: number | null
  equipamentos: { item: string; quantidade: number }[]
  riscos: string[]
  dinamica: { briefingAs: string | null; rondaBanheiros: boolean; texto: string }
  /** Nulo: ainda não respondido. */
  houveFurto: boolean | null
  houveAchados: boolean | null
  achados: {
    id: string
    descricao: string
    entregueA: string
    entregueAs: string | null
    devolvidoA: string | null
    confirmado: boolean
  }[]
  apreensoes: { id: string; descricao: string; entregueA: string | null }[]
  ocorrenciasTipo: Record<string, string>
  ocorrenciasRevisadas: Record<string, { texto: string; por: string; autorNome: string }>
  encerramento: { gerenciaEncerrouAs: string | null; varreduraAs: string | null; texto: string }
  coordenacao: { operacional: string; geral: string; administrativo: string }
  efetivoConfirmado: { resumo: { qtd: number; funcao: string }[]; por: string } | null
  assinatura: { nome: string; cargo: string; em: string; rubricaDataUrl: string } | null
  fotoCapaId?: string
  status: SituacaoDoRelatorioDaNoite
  versao?: number
  alteracoes?: CorrecaoDoRelatorio[]
  geradoEm?: string
  geradoPor?: string
  fechadoEm?: string
  fechadoPor?: string
  enviadoVia?: 'email' | 'link'
  enviadoEm?: string
  enviadoPor?: string
  tokenCriadoEm?: string
  /** Desde que se fechou a primeira vez. */
  emissora?: EmissoraNoPapel
  /** O servidor escreve: depois de fechado, a equipe mudou ou chegou uma ocorrência, e ele não o conta. */
  mudouDepois?: true | null
}

export const CAMPOS_DO_RELATORIO_EM_LISTA = ['localId', 'data', 'status', 'versao', 'enviadoEm', 'mudouDepois'] as const

/** Coleção `eventos_fechamentos_em_lista`: como está o de cada noite, sem os textos e a assinatura. */
export type RelatorioEmLista = Pick<RelatorioDaNoite, 'id' | (typeof CAMPOS_DO_RELATORIO_EM_LISTA)[number]>

/** O que o relatório diz, sem o que só serve para o achar. */
export type ConteudoDoRelatorio = Omit<RelatorioDaNoite, 'id' | 'localId' | 'data'>

/** Uma presença como a casa a confere: sem o nome, o documento e o dinheiro. */
export interface PresencaNoRelatorio {
  funcao: string
  /** Quem não passou pela porta com a noite por começar: quem o pôs ali, e por quê. */
  aParte?: { como: 'lancada' | 'durante' | 'depois'; por: string; motivo: string }
}

/** Coleção `eventos_fechamento_versoes`: o relatório como foi entregue. Nunca muda. */
export interface VersaoCongeladaDoRelatorio {
  id: string
  eventoId: string
  localId: string
  clienteId: string | null
  versao: number
  congeladaEm: string
  congeladaPor: string
  congeladaPorId: string | null
  motivoDaCorrecao: string | null
  fechamento: ConteudoDoRelatorio
  fotoIds: string[]
  /** O que a versão contava: uma ocorrência ou presença que chegue depois é da seguinte. */
  ocorrenciaIds: string[]
  presencas: PresencaNoRelatorio[]
}

/** Coleção `eventos_fechamento_fotos`. */
export interface FotoDoRelatorio {
  id: string
  eventoId: string
  localId: string
  clienteId: string | null
  secao: 'equipe' | 'evento' | 'encerramento' | 'achado' | 'apreensao'
  /** O objeto ou a apreensão que ela mostra. */
  refId: string | null
  dataUrl: string
  legenda: string | null
  em: string
  porNome: string
  /** Tirada do relatório depois de ele já ter sido fechado: as versões antigas ainda a mostram. */
  escondida?: true
}
