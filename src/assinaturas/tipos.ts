import type { Instante } from '@nuvem/comum/valores'
import type { Dia, Mes } from '@/data/calendario/dias'

// Os instantes são textos de `toISOString`, porque se comparam como textos.

export type SituacaoDoEnvelope = 'em_curso' | 'selando' | 'concluido' | 'recusado' | 'cancelado' | 'expirado'
export type ModoDoEnvelope = 'assinatura' | 'ciencia' | 'espelho'
export type OrdemDoEnvelope = 'paralela' | 'sequencial'
export type PapelDoSignatario = 'assinar' | 'aprovar' | 'observador'
export type CanalDoCodigo = 'email' | 'whatsapp' | 'sms'
/** "link": quem envia o entrega. "painel": o documento espera na lista de quem assina pela empresa. */
export type CanalDoLink = 'link' | 'email' | 'whatsapp' | 'painel'
export type FatorDeConfirmacao = 'cpf' | 'selfie' | 'documento' | 'anexo'
/** As provas que trazem um arquivo. */
export type TipoDeEvidencia = Exclude<FatorDeConfirmacao, 'cpf'>
export type MetodoDeAssinatura = 'codigo' | 'certificado' | 'govbr'
/** Como a assinatura digital foi feita. */
export type ComoFoiDigital = 'certificado-arquivo' | 'certificado-nuvem' | 'certificado-programa' | 'cidadao'
export type RespostaDoSignatario =
  'assinou' | 'ciente' | 'recusou' | 'concordo' | 'concordo-com-ressalvas' | 'nao-concordo'
export type TipoDeCampo = 'assinatura' | 'visto' | 'nome' | 'data' | 'cpf' | 'texto'

/** O que quem envia diz de cada pessoa. */
export interface SignatarioDoPedido {
  id: string
  nome: string
  cpf: string | null
  email: string | null
  celular: string | null
  papel: PapelDoSignatario
  /** A partir de 1; só conta na ordem sequencial. */
  ordem: number
  canais: CanalDoCodigo[]
  fatores: FatorDeConfirmacao[]
  canalDoLink: CanalDoLink
  funcionarioId: string | null
  rubricarTodas: boolean
  anexoPedido?: string
  contatoId?: string
  /** Só em quem assina pela empresa. */
  usuarioId?: string
  setorId?: string | null
  cargo?: string | null
  /** A de quem enviou, quando também assina por si: escreve-a o servidor. */
  contaUid?: string
  /** Sem eles, só o código. */
  metodos?: MetodoDeAssinatura[]
}

/** Com o que o servidor soube dela depois. */
export interface Signatario extends SignatarioDoPedido {
  /** Alguém está mandando o link agora. */
  saindoEm?: string
  /** O link chegou ao carteiro, por e-mail ou WhatsApp. */
  enviadoEm?: string
  /** Por que o link não saiu sozinho; some quando sai. */
  erroNoEnvio?: string
  /** Ainda não assinou pela empresa, e já não entra no sistema; quem acompanha o documento foi avisado. */
  semAcesso?: true
  lembradoEm?: string
  vistoEm?: string
  resposta?: RespostaDoSignatario | null
  respondeuEm?: string
  motivo?: string
  diasMarcados?: Dia[]
  /** A assinatura digital que já entrou no documento. */
  digital?: { titular: string; como: ComoFoiDigital; em: string }
}

/** `x`, `y`, `w` e `h` são frações da página como se vê, a partir do canto de cima à esquerda. */
export interface CampoDeAssinatura {
  id: string
  signatarioId: string
  documentoId: string
  /** A partir de 1. */
  pagina: number
  tipo: TipoDeCampo
  x: number
  y: number
  w: number
  h: number
  /** Só no tipo "texto". */
  rotulo: string | null
  obrigatorio: boolean
}

export interface LembreteAutomatico {
  vezesPorDia: number
  porDias: number
}

export type OrigemDoEnvelope =
  | { tipo: 'avulso' }
  /** `retrato`: o que o espelho diz de cada dia, para se saber se o ponto mudou depois. Os mais antigos não o têm. */
  | { tipo: 'espelho-ponto'; competencia: Mes; funcionarioId: string; retrato?: string }
  | { tipo: 'papel'; relatorio: string; funcionarioId: string | null }
  /** Criado por outro sistema, com uma chave. */
  | { tipo: 'api'; chave: string }

/** O que as telas pedem ao servidor para criar um documento. */
export interface PedidoDeEnvelope {
  titulo: string
  pasta: string
  etiquetas?: string[]
  modo: ModoDoEnvelope
  tipoDocumento?: 'contrato'
  ordem: OrdemDoEnvelope
  mensagem: string
  prazoDias: number
  /** 0 quando há `lembrete`. */
  lembreteACadaDias: number
  lembrete?: LembreteAutomatico
  /** O último segmento do caminho é o id do documento, com ".pdf". */
  documentos: { rascunhoCaminho: string; nome: string }[]
  signatarios: SignatarioDoPedido[]
  campos: CampoDeAssinatura[]
  origem: OrigemDoEnvelope
  modeloId?: string
  loteId?: string
}

export interface DocumentoDoEnvelope {
  id: string
  nome: string
  caminho: string
  paginas: number
  bytes: number
  /** SHA-256 em hexadecimal. */
  hashOriginal: string
}

export interface ArquivoFinal {
  caminho: string
  /** SHA-256 em hexadecimal. */
  hash: string
  bytes: number
  em: string
  /** O certificado que selou o arquivo; sem ele, o documento concluiu sem o selo. */
  lacre?: { titular: string }
}

/** Os documentos juntos, com as assinaturas feitas por certificado; cada uma acrescenta ao que já estava. */
export interface ArquivoDigital extends ArquivoFinal {
  /** Quantas já entraram, sem contar o lacre. */
  assinaturas: number
  /** Quantos bytes tinha antes da primeira. */
  semAssinaturas: number
}

/** Coleção `assinaturas`: um envio de arquivos a quem os assina. Só o servidor grava. */
export interface Envelope extends Partial<Omit<PedidoDeEnvelope, 'documentos' | 'signatarios'>> {
  id: string
  /** A última que o servidor gravou; a de agora é `situacaoAtual`. */
  situacao: SituacaoDoEnvelope
  documentos?: DocumentoDoEnvelope[]
  signatarios?: Signatario[]
  /** As empresas dos colaboradores que assinam; "" quando não há nenhum. É por elas que se limita quem lê. */
  empresas?: string[]
  /** Por onde cada um acha os seus: "usuario:" e o uid, "ficha:" e o id do colaborador. */
  pessoas?: string[]
  /** As que já deram quem assina, cada uma uma vez: por elas se acham os poucos que contestaram, sem abrir os outros. */
  respostas?: RespostaDoSignatario[]
  codigoVerificacao?: string
  prazoEm?: string
  criadoEm?: string
  criadoPorNome?: string
  criadoPorUid?: string
  mudouEm?: string
  /** Quantos eventos o histórico tem. */
  eventos?: number
  /** O dia até onde as listas o mostram sem que se recue no tempo: `LISTADO_SEMPRE`, ou quando mudou pela última vez. */
  listadoAte?: string
  concluidoEm?: string | null
  canceladoEm?: string | null
  motivoDoCancelamento?: string | null
  arquivadoEm?: string | null
  /** O PDF selado. */
  final?: ArquivoFinal | null
  /** Existe desde que a primeira pessoa assina com certificado. */
  digital?: ArquivoDigital | null
  /** Muda quando todos responderam, e a cada nova tentativa: é o que põe a selagem a andar. */
  selagemPedidaEm?: string
  /** Por que o PDF final não saiu. */
  erroNaSelagem?: string | null
  /** O último pacote de provas que se baixou. */
  dossie?: { em: string; porNome: string; hashDoPacote: string }
  naLixeira?: boolean
  lixeira?: Lixeira | null
  guardaJudicial?: { ligadaEm: string | null; porNome: string; motivo: string | null }
}

export interface Lixeira {
  em: string
  porNome: string
  motivo: string
  apagarEm: string
  /** O fim do prazo de guarda sugerido. */
  prazoAte: Dia | null
  exclusaoId: string
}

export interface EventoDoHistorico {
  seq: number
  tipo: string
  em: string
  signatarioId?: string
  autor: { tipo: 'signatario' | 'usuario' | 'sistema'; nome?: string }
  dados?: Record<string, unknown>
  rede?: { ip?: string; userAgent?: string }
}

/** Coleção `assinaturas_historico`: um registro por evento. */
export interface EventoGuardado extends EventoDoHistorico {
  id: string
  envelopeId: string
  empresas: string[]
}

/** Uma prova com arquivo, como a lista a mostra. */
export interface Evidencia {
  seq: number
  tipo: TipoDeEvidencia
  signatarioId: string | null
  em: string
  hash: string
  bytes: number | null
  mime: string
  nomeDoArquivo: string | null
  /** O arquivo foi trocado, ou a pessoa: já não existe. */
  descartada: boolean
}

interface Disponivel<Canal> {
  canal: Canal
  disponivel: boolean
  motivo?: string
}

/** O que este ambiente consegue enviar. */
export interface CapacidadesDeEnvio {
  canais: Disponivel<CanalDoCodigo>[]
  links: Disponivel<CanalDoLink>[]
  /** As formas de assinar que se podem pedir a alguém. */
  metodos?: Disponivel<MetodoDeAssinatura>[]
}

export interface LinkDoSignatario {
  signatarioId: string
  nome: string
  link: string
  enviadoPor: CanalDoLink
  erroNoEnvio?: string
}

export interface ResultadoDoEnvio {
  envelopeId: string
  codigoVerificacao: string
  /** Os observadores não têm link. */
  links: LinkDoSignatario[]
}

/** A pessoa enquanto se monta o envio; o que não é de `SignatarioDoPedido` fica na tela. */
export interface PessoaDoEnvio extends Omit<SignatarioDoPedido, 'cpf' | 'email' | 'celular'> {
  cpf: string
  email: string
  celular: string
  origem: 'empresa' | 'ficha' | 'fora' | 'eu'
  setorNome?: string
  desligado: boolean
  papelDoModelo?: string
}

export interface ResponsavelDoSetor {
  uid: string
  nome: string
  email: string
  funcionarioId?: string
}

export interface SetorDeAssinatura {
  id: string
  nome: string
  responsaveis: ResponsavelDoSetor[]
  /** Quantos não aparecem, por estarem desativados ou sem e-mail de verdade. */
  foraDaRegra?: number
}

export type CategoriaDeGuarda = 'trabalhista' | 'saude' | 'fiscal' | 'contratos'

export interface PrazoDeGuarda {
  categoria: CategoriaDeGuarda
  anos: number
}

/** Documento "assinaturas" de `config`, já completo. */
export interface AssinaturasConfig {
  prazoDiasPadrao: number
  lembreteACadaDiasPadrao: number
  ordemPadrao: OrdemDoEnvelope
  canaisPadrao: CanalDoCodigo[]
  pedirCpfDeColaborador: boolean
  canalDiferenteDoLink: boolean
  mensagemPadrao: string
  motivosDeRecusa: string[]
  assinaturaDoEmail: string
  cpfNoCarimbo: 'parcial' | 'completo'
  prazosDeGuarda: PrazoDeGuarda[]
  setores: SetorDeAssinatura[]
  prazosPorTipo: Record<string, number>
  lembretePadrao: LembreteAutomatico
  avisoNoRelogio: boolean
  atualizadoPorNome: string | null
}

/** Coleção `assinaturas_exclusoes`: o que resta do que se excluiu. */
export interface RegistroDeExclusao {
  id: string
  envelopeId: string
  /** As do documento. */
  empresas: string[]
  estado: 'na_lixeira' | 'restaurado' | 'eliminado'
  titulo: string
  codigoVerificacao: string
  quantidadeDeSignatarios: number
  excluidoEm: string
  excluidoPorNome: string
  motivo: string
  categoria: CategoriaDeGuarda
  dentroDoPrazoDeGuarda: boolean
  prazoAte: Dia | null
  apagarEm: string
  restauradoEm?: string
  restauradoPorNome?: string
  apagadoDefinitivamenteEm?: string
  download?: Envelope['dossie']
  hashesOriginais: string[]
  hashFinal?: string
}

/** Coleção `assinaturas_guardas`: a guarda judicial de todos os documentos de uma pessoa. */
export interface GuardaDaPessoa {
  id: string
  ativa: boolean
  chaves: string[]
  nome: string
  motivo: string | null
  ligadaEm: string
  ligadaPorNome: string
  /** As do documento em que foi ligada. */
  empresas: string[]
  desligadaEm?: string
  desligadaPorNome?: string
}

/** Coleção `assinaturas_contatos`. */
export interface ContatoDeAssinatura {
  id: string
  nome: string
  email: string | null
  celular: string | null
  cpf: string | null
  empresa: string | null
  cargo: string | null
  observacao: string | null
  grupos: string[]
}

/** Coleção `assinaturas_grupos`. */
export interface GrupoDeContatos {
  id: string
  nome: string
  descricao?: string | null
}

/** Coleção `assinaturas_pastas`: as criadas à mão. */
export interface PastaDeAssinaturas {
  id: string
  caminho: string
}

export type CorDaEtiqueta = 'cinza' | 'azul' | 'verde' | 'amarelo' | 'laranja' | 'vermelho' | 'roxo'

/** Coleção `assinaturas_etiquetas`. */
export interface EtiquetaDeAssinatura {
  id: string
  nome: string
  cor: CorDaEtiqueta
}

export interface PapelDoModelo {
  id: string
  rotulo: string
  ordem: number
  origem: 'colaborador' | 'contato' | 'remetente' | 'livre' | 'empresa'
  papel: PapelDoSignatario
  setorId: string | null
  canais: CanalDoCodigo[]
  fatores: FatorDeConfirmacao[]
  canalDoLink: CanalDoLink
  rubricarTodas: boolean
}

/** Coleção `assinaturas_modelos`. */
export interface ModeloDeAssinatura {
  id: string
  nome: string
  descricao: string
  tipo: 'pdf' | 'texto'
  modo: Exclude<ModoDoEnvelope, 'espelho'>
  pasta: string
  etiquetas: string[]
  papeis: PapelDoModelo[]
  ordem: OrdemDoEnvelope
  prazoDias: number
  lembreteACadaDias: number
  lembrete?: LembreteAutomatico
  tipoDocumento?: 'contrato'
  mensagem: string
  pdf: { caminho: string; paginas: number; hash: string } | null
  campos: (Omit<CampoDeAssinatura, 'signatarioId'> & { papelId: string })[]
  texto: { titulo: string; corpo: string } | null
  daBiblioteca: string | null
  /** Quantos documentos saíram dele; conta-os o servidor. */
  usos: number
  criadoPorNome: string
  /** A hora do servidor, em toda gravação. */
  atualizadoEm?: Instante
  /** Falso, está arquivado. */
  ativo: boolean
}

/** Coleção `documentos`: o que a equipe guarda à mão. */
export interface DocumentoDoCofre {
  id: string
  nome: string
  url: string
}

export type EventoDoDocumento =
  | 'documento.criado'
  | 'documento.visualizado'
  | 'signatario.respondeu'
  | 'documento.concluido'
  | 'documento.recusado'
  | 'documento.cancelado'
  | 'documento.expirado'
  | 'documento.excluido'
  | 'documento.restaurado'
