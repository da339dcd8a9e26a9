import type { IdaAoProvedor } from '../certificado/servidor/provedoresDeNuvem'
import type { CanalDoCodigo, EventoDoHistorico, TipoDeEvidencia } from '../tipos'

/** Os caminhos são de arquivos da pasta do documento. */
export type AssinaturaGuardada =
  { tipo: 'desenhada'; caminho: string } | { tipo: 'digitada'; nome: string } | { tipo: 'digital' }

export interface EvidenciaGuardada {
  tipo: TipoDeEvidencia
  caminho: string
  /** SHA-256 em hexadecimal. */
  hash: string
  bytes: number
  mime: string
  nomeDoArquivo: string | null
  em: string
}

export interface RespostaGuardada {
  em: string
  assinatura: AssinaturaGuardada | null
  rubrica: string | null
  /** O id do campo → o que se escreveu. */
  textos: Record<string, string>
  hashesVistos: string[]
  cpfConferido: boolean
  /** Por onde a pessoa provou quem era, com o destino pela metade. */
  codigo: { canal: CanalDoCodigo; destino: string }
  /** Palavra por palavra, o que a pessoa marcou; nada, numa recusa. */
  textosAceitos: string[]
  /** Só pelo link: num lote, ninguém conta as páginas nem o tempo. */
  paginasVistas?: number
  segundos?: number
  rede: EventoDoHistorico['rede']
  /** A posição neste lote, de 1 a `total`. */
  lote?: { loteId: string; posicao: number; total: number }
}

/** Um documento que espera a assinatura feita com a chave da pessoa. */
export interface PreparoGuardado {
  id: string
  caminho: string
  /** Onde, no arquivo, entra a assinatura. */
  lugar: number
}

/** Coleção `assinaturas_provas`: o que uma pessoa deu num documento. Página nenhuma a lê. */
export interface ProvasDoSignatario {
  envelopeId: string
  signatarioId: string
  evidencias?: EvidenciaGuardada[]
  /** Quantos arquivos já mandou, com os que foram trocados. */
  envios?: number
  resposta?: RespostaGuardada
  preparo?: PreparoGuardado | null
  /** A pessoa foi ao provedor do certificado e ainda não voltou. */
  ida?: IdaAoProvedor | null
}
