import type {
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

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    assinaturas: Envelope
    assinaturas_historico: EventoGuardado
    assinaturas_exclusoes: RegistroDeExclusao
    assinaturas_guardas: GuardaDaPessoa
    assinaturas_contatos: ContatoDeAssinatura
    assinaturas_grupos: GrupoDeContatos
    assinaturas_pastas: PastaDeAssinaturas
    assinaturas_etiquetas: EtiquetaDeAssinatura
    assinaturas_modelos: ModeloDeAssinatura
    documentos: DocumentoDoCofre
  }
}
