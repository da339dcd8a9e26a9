/*
 * Types the signature module's stored data by adding its collections and settings documents to the
 * shared Colecoes and Documentos interfaces, so each name is tied to the shape kept under it; it
 * has no effect at run time.
 */
import type { MetodosDigitais } from './ajustes/metodosDigitais'
import type { ChaveGuardada, EntregaGuardada, WebhookGuardado } from './integracoes/servidor/guardados'
import type { LoteGuardado } from './minhas/servidor/lote'
import type { ProvasDoSignatario } from './servidor/provas'
import type {
  AssinaturasConfig,
  ContatoDeAssinatura,
  DocumentoDoCofre,
  Envelope,
  EtiquetaDeAssinatura,
  EventoGuardado,
  GrupoDeContatos,
  GuardaDaPessoa,
  ModeloDeAssinatura,
  PastaDeAssinaturas,
  RegistroDeExclusao,
} from './tipos'

/**
 * The imports above make this file a module, so this block merges with the existing declarations
 * instead of declaring a new module.
 */
declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    assinaturas: Envelope
    assinaturas_chaves: ChaveGuardada
    assinaturas_entregas: EntregaGuardada
    assinaturas_historico: EventoGuardado
    assinaturas_exclusoes: RegistroDeExclusao
    assinaturas_guardas: GuardaDaPessoa
    assinaturas_lotes: LoteGuardado
    assinaturas_provas: ProvasDoSignatario
    assinaturas_webhooks: WebhookGuardado
    assinaturas_contatos: ContatoDeAssinatura
    assinaturas_grupos: GrupoDeContatos
    assinaturas_pastas: PastaDeAssinaturas
    assinaturas_etiquetas: EtiquetaDeAssinatura
    assinaturas_modelos: ModeloDeAssinatura
    documentos: DocumentoDoCofre
  }
  // Partial means a stored document may lack any field, so readers must cope with gaps. The
  // 'assinaturas' key here is separate from the collection of the same name.
  interface Documentos {
    assinaturas: Partial<AssinaturasConfig>
    assinaturas_certificado: Partial<MetodosDigitais>
  }
}
