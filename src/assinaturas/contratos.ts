import type { ContratoDe } from '@nuvem/servidor/funcoes/acao'
import type { Funcao } from '@nuvem/servidor/funcoes/funcao'
import type { Dia, Mes } from '@/data/calendario/dias'
import type {
  CampoDeAssinatura,
  CanalDoCodigo,
  CapacidadesDeEnvio,
  ComoFoiDigital,
  EventoDoDocumento,
  MetodoDeAssinatura,
  ModoDoEnvelope,
  PedidoDeEnvelope,
  RespostaDoSignatario,
  ResultadoDoEnvio,
  SituacaoDoEnvelope,
  TipoDeEvidencia,
} from './tipos'

// O que cada função do servidor recebe e responde: as páginas e o servidor escrevem-se por aqui.

/** A função recebe `pede` e responde `responde`. */
export interface Contrato<Pede, Responde> {
  pede: Pede
  responde: Responde
}

/** Para `noServidor`: `noServidor<Atende<AssinaturaCriar>>('assinaturaCriar')`. */
export interface Atende<C extends Contrato<unknown, unknown>> {
  default: Funcao<C['pede'], C['responde']>
}

// ---- Quem envia

/** `chave`: a do pedido, feita pela página; repetido com ela, o documento não nasce duas vezes. */
export type AssinaturaCriar = Contrato<{ chave: string; pedido: PedidoDeEnvelope }, ResultadoDoEnvio>

export type AssinaturaCapacidades = Contrato<Record<string, never>, CapacidadesDeEnvio>

/**
 * Um endereço que vence em minutos, para um arquivo guardado: o que se enviou, o final, um rascunho, um modelo.
 * `revisaoDoLote`: quem assina lê-o antes de responder a muitos de uma vez.
 */
export type AssinaturaBaixar = Contrato<{ caminho: string; revisaoDoLote?: boolean }, { url: string }>

/** As ações de `assinaturaAcao`: o que cada uma pede, além de `id` e `acao`, está no arquivo dela. */
export type AcoesDoDocumento = ContratoDe<{
  lembrar: typeof import('./servidor/acoes/lembrar.acao')
  linkNovo: typeof import('./servidor/acoes/linkNovo.acao')
  duplicar: typeof import('./servidor/acoes/duplicar.acao')
  cancelar: typeof import('./servidor/acoes/cancelar.acao')
  /** Com o documento em andamento, cancela-o, e pede o motivo. */
  arquivar: typeof import('./servidor/acoes/arquivar.acao')
  desarquivar: typeof import('./servidor/acoes/desarquivar.acao')
  incluirObservador: typeof import('./servidor/acoes/incluirObservador.acao')
  trocarSignatario: typeof import('./servidor/acoes/trocarSignatario.acao')
  organizar: typeof import('./servidor/acoes/organizar.acao')
  /** Com `signatarioId`, vale para todos os documentos daquela pessoa. */
  guardaJudicial: typeof import('./servidor/acoes/guardaJudicial.acao')
  excluir: typeof import('./servidor/acoes/excluir.acao')
  restaurarDaLixeira: typeof import('./servidor/acoes/restaurarDaLixeira.acao')
  /** Um endereço que vence, para o ZIP com as provas. */
  dossie: typeof import('./servidor/acoes/dossie.acao')
  /** A selagem que falhou, de novo. */
  selarDeNovo: typeof import('./servidor/acoes/selarDeNovo.acao')
}>

export type AcaoDoDocumento = keyof AcoesDoDocumento
export type AssinaturaAcao = Contrato<
  { id: string; acao: AcaoDoDocumento },
  AcoesDoDocumento[AcaoDoDocumento]['responde']
>

// ---- Quem assina com conta no sistema

export interface DocumentoPendente {
  envelopeId: string
  titulo: string
  remetente: string
  enviadoEm: string | null
  prazoEm: string
  modo: ModoDoEnvelope
  /** Com o id do documento no lugar do token: o de verdade pede-se por "link". */
  link: string
  noLote: boolean
}

export interface DocumentoRespondido {
  envelopeId: string
  titulo: string
  resposta: RespostaDoSignatario
  respondeuEm: string
  codigoVerificacao: string
  /** Já não espera por ninguém, tenha ou não chegado ao fim. */
  concluido: boolean
  situacao: SituacaoDoEnvelope
}

export interface AcoesDeMinhasAssinaturas {
  listar: Contrato<object, { pendentes: DocumentoPendente[]; respondidos: DocumentoRespondido[] }>
  link: Contrato<{ envelopeId: string }, { link: string }>
}

export interface LinhaDoLote {
  envelopeId: string
  titulo: string
  pelaEmpresa: boolean
  setor: string
  cargo: string
  competencia: Mes | ''
  remetente: string
  prazoEm: string
  /** Onde trabalha a pessoa de quem é o documento. */
  posto: string
  cliente: string
  /** Quem assina digita também o CPF. */
  pedeCpf: boolean
  documentos: { id: string; nome: string; caminho: string }[]
}

/** Os documentos que se podem assinar de uma vez confirmam-se todos pelo mesmo contato. */
export interface DocumentosDoLote {
  linhas: LinhaDoLote[]
  /** Quantos há; as linhas são as de prazo mais curto. */
  total: number
  canal: CanalDoCodigo
  /** O contato, pela metade. */
  destino: string
}

export interface AndamentoDoLote {
  loteId: string
  terminou: boolean
  total: number
  assinados: number
  naoAssinados: number
  itens: {
    envelopeId: string
    /** De 1 a `total`. */
    posicao: number
    titulo: string
    estado: 'espera' | 'assinado' | 'falhou'
    motivo?: string
  }[]
}

export interface AcoesDoLote {
  listar: Contrato<object, DocumentosDoLote>
  pedirCodigo: Contrato<{ canal: CanalDoCodigo; envelopes: string[] }, { destino: string }>
  /** Confere o código; `continuar` assina os seguintes, até `terminou`. Repetido com o mesmo id, não começa outro. */
  comecar: Contrato<
    {
      loteId: string
      canal: CanalDoCodigo
      codigo: string
      envelopes: string[]
      assinatura: Exclude<AssinaturaFeita, { tipo: 'digital' }>
      cpfDigitado: string | null
      leu: boolean
      aceitouOsTermos: boolean
    },
    AndamentoDoLote
  >
  continuar: Contrato<{ loteId: string }, AndamentoDoLote>
}

// ---- Quem assina pelo link

/** `png`: o endereço de dados da imagem. */
export type AssinaturaFeita =
  { tipo: 'desenhada'; png: string } | { tipo: 'digitada'; nome: string } | { tipo: 'digital' }

/** O que a página mostra antes do código. */
export interface VistaDoLink {
  empresa: { nome: string; cor: string; logo: string | null }
  titulo: string
  modo: ModoDoEnvelope
  remetente: string
  mensagem: string
  prazoEm: string
  primeiroNome: string
  situacao: SituacaoDoEnvelope
  /** A quem ainda espera a vez, o que se lhe diz. */
  esperaAVez: string | null
  /** Com o destino pela metade: "an…@exemplo.com.br". */
  canais: { canal: CanalDoCodigo; destino: string }[]
  concluido?: boolean
  respondido?: { resposta: RespostaDoSignatario; respondeuEm: string; codigoVerificacao: string }
  assinaturaDigital?: { titular: string; como: ComoFoiDigital }
}

export interface VistaDeQuemAssina {
  sessao: string
  sessaoExpiraEm: string
  envelope: {
    titulo: string
    modo: ModoDoEnvelope
    documentos: { id: string; nome: string; paginas: number; hashOriginal: string }[]
    /** O mês do espelho, para marcar os dias com ressalva. */
    competencia?: Mes
  }
  eu: {
    id: string
    nome: string
    campos: CampoDeAssinatura[]
    respostasPossiveis: RespostaDoSignatario[]
    pedeCpf: boolean
    rubricarTodas: boolean
    metodos: MetodoDeAssinatura[]
    evidencias: { tipo: TipoDeEvidencia; enviada: boolean }[]
    anexoPedido: string
    pelaEmpresa: boolean
    provedoresDeNuvem: { id: string; nome: string }[]
    /** O ambiente não deixa assinar com o arquivo A1. */
    semArquivoA1?: boolean
  }
  textos: { versao: string; leitura: string; termos: string; motivosDeRecusa: string[] }
  assinaturaDigital?: { titular: string; como: ComoFoiDigital }
}

export interface PedidoDeResposta {
  sessao: string
  resposta: RespostaDoSignatario
  hashesVistos: string[]
  leuODocumento: boolean
  aceitouOsTermos: boolean
  assinatura: AssinaturaFeita | null
  rubrica: string | null
  /** O id do campo → o que se escreveu. */
  textos: Record<string, string>
  cpfDigitado: string | null
  motivo: string | null
  motivoDaLista?: string
  diasMarcados: Dia[]
  geo: null
  paginasVistas: number
  segundos: number
}

type ComSessao<Acoes extends Record<keyof Acoes, Contrato<unknown, unknown>>> = {
  [A in keyof Acoes]: Contrato<{ sessao: string } & Acoes[A]['pede'], Acoes[A]['responde']>
}

/** As ações de `assinaturaPublica`; depois do código, a sessão é conferida antes de cada uma correr. */
export type AcoesDoLink = ContratoDe<{
  abrir: typeof import('./assinar/servidor/acoes/abrir.acao')
  pedirCodigo: typeof import('./assinar/servidor/acoes/pedirCodigo.acao')
  validarCodigo: typeof import('./assinar/servidor/acoes/validarCodigo.acao')
}> &
  ComSessao<
    ContratoDe<{
      responder: typeof import('./assinar/servidor/acoes/responder.acao')
      evidencia: typeof import('./assinar/servidor/acoes/evidencia.acao')
      digitalPreparar: typeof import('./certificado/servidor/acoes/digitalPreparar.acao')
      digitalConcluir: typeof import('./certificado/servidor/acoes/digitalConcluir.acao')
      digitalNuvemIniciar: typeof import('./certificado/servidor/acoes/digitalNuvemIniciar.acao')
      digitalNuvemConcluir: typeof import('./certificado/servidor/acoes/digitalNuvemConcluir.acao')
    }>
  >

/** `assinaturaPublica` recebe isto: a ação, com o que ela pede, em `pedido`. */
export interface ChamadaDoLink<A extends keyof AcoesDoLink = keyof AcoesDoLink> {
  orgId: string
  token: string
  pedido: { acao: A } & AcoesDoLink[A]['pede']
}

/** O que a página de envio do arquivo assinado fora recebe de `assinaturaArquivo`, por POST. */
export type RespostaDoArquivoAssinado =
  { ok: true; titular: string; ac: string; como: ComoFoiDigital } | { ok: false; erro: string }

// ---- Qualquer um

export interface DocumentoConferido {
  titulo: string
  empresa: string
  modo: ModoDoEnvelope
  situacao: SituacaoDoEnvelope
  criadoEm: string
  concluidoEm: string | null
  /** Sem contatos nem CPF. */
  pessoas: { nome: string; pelaEmpresa: boolean; resposta: RespostaDoSignatario | null; respondeuEm: string | null }[]
  lacre: { titular: string } | null
  digital: { assinaturas: number }
  naLixeira: boolean
  /** De um eliminado só se sabe isto: o resto vem vazio. */
  eliminadoEm: string | null
}

/** Que arquivo guardado tem aquela impressão digital; nulo, nenhum. */
export type ArquivoConferido = 'final' | 'digital' | 'original' | null

export type ConferirDocumento = Contrato<
  { codigo: string; hash?: string },
  { documento: DocumentoConferido | null; arquivo?: ArquivoConferido }
>

// ---- Integrações

export interface ChaveDeApi {
  id: string
  nome: string
  prefixo: string
  criadaEm: string
  ultimoUsoEm: string | null
  revogadaEm: string | null
}

export interface Webhook {
  id: string | null
  url: string
  eventos: EventoDoDocumento[]
  ativo: boolean
  escopo: 'api' | 'todos'
  pausadoAte?: string | null
  ultimaEntrega?: { em: string; status: number | null; erro: string | null } | null
}

export interface AcoesDasIntegracoes {
  listar: Contrato<object, { chaves: ChaveDeApi[]; webhooks: Webhook[] }>
  /** O segredo volta só desta vez. */
  criarChave: Contrato<{ nome: string }, { chave: ChaveDeApi; segredo: string }>
  revogarChave: Contrato<{ id: string }, { ok: true }>
  salvarWebhook: Contrato<
    Pick<Webhook, 'id' | 'url' | 'eventos' | 'ativo' | 'escopo'>,
    { id: string; segredo?: string }
  >
  testarWebhook: Contrato<{ id: string }, { status: number | null; erro: string | null }>
  apagarWebhook: Contrato<{ id: string }, { ok: true }>
}
