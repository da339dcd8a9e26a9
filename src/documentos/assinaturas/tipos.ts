import type { Mes } from '@/data/calendario/dias'

export type SituacaoDoEnvelope = 'em_curso' | 'selando' | 'concluido' | 'recusado' | 'cancelado' | 'expirado'
export type ModoDoEnvelope = 'assinatura' | 'ciencia' | 'espelho'
export type CanalDoCodigo = 'email' | 'whatsapp' | 'sms'
/** "link": quem envia o entrega. "painel": o documento espera na lista de quem assina pela empresa. */
export type CanalDoLink = 'link' | 'email' | 'whatsapp' | 'painel'
export type RespostaDoSignatario = 'assinou' | 'recusou' | 'concordo' | 'concordo-com-ressalvas' | 'nao-concordo'

export interface Signatario {
  id: string
  nome: string
  cpf: string | null
  email: string | null
  celular: string | null
  papel: 'assinar' | 'aprovar' | 'observador'
  /** A partir de 1; só conta na ordem sequencial. */
  ordem: number
  canais: CanalDoCodigo[]
  fatores: ('cpf' | 'selfie' | 'documento' | 'anexo')[]
  canalDoLink: CanalDoLink
  funcionarioId: string | null
  rubricarTodas: boolean
  /** Só em quem assina pela empresa. */
  usuarioId?: string
  setorId?: string
  cargo?: string | null
  resposta?: RespostaDoSignatario
  respondeuEm?: string
  motivo?: string
}

/** `x`, `y`, `w` e `h` são frações da página. */
export interface CampoPosicionado {
  id: string
  signatarioId: string
  documentoId: string
  pagina: number
  tipo: 'assinatura' | 'visto' | 'nome' | 'data' | 'cpf' | 'texto'
  x: number
  y: number
  w: number
  h: number
  rotulo: string | null
  obrigatorio: boolean
}

export interface LembreteAutomatico {
  vezesPorDia: number
  porDias: number
}

export interface PedidoDeEnvio {
  titulo: string
  pasta: string
  modo: ModoDoEnvelope
  ordem: 'paralela' | 'sequencial'
  mensagem: string
  prazoDias: number
  lembreteACadaDias: number
  lembrete?: LembreteAutomatico
  documentos: { rascunhoCaminho: string; nome: string }[]
  signatarios: Signatario[]
  campos: CampoPosicionado[]
  origem: { tipo: 'avulso' } | { tipo: 'espelho-ponto'; competencia: Mes; funcionarioId: string }
}

/** Coleção `assinaturas`: um envio de arquivos a quem os assina. Só o servidor grava. */
export interface Envelope extends Partial<Omit<PedidoDeEnvio, 'documentos'>> {
  id: string
  /** A última que o servidor gravou; a de agora é `situacaoNoMomento`. */
  situacao: SituacaoDoEnvelope
  prazoEm?: string
  criadoEm?: string
  criadoPorNome?: string
  canceladoEm?: string
  /** O PDF selado. */
  final?: unknown
  naLixeira?: boolean
}

export interface ResultadoDoEnvio {
  envelopeId: string
  codigoVerificacao: string
}

interface Disponivel<Canal> {
  canal: Canal
  disponivel: boolean
  motivo?: string
}

export interface DisponibilidadeDosCanais {
  canais: Disponivel<CanalDoCodigo>[]
  links: Disponivel<CanalDoLink>[]
}

export interface SetorDeAssinatura {
  id: string
  nome: string
  responsaveis: { uid: string; nome: string; email: string; funcionarioId?: string }[]
}
