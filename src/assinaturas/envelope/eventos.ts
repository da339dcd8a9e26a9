/*
 * Names what can happen to a document and gives each event its label for the history. Events with
 * an aviso also have a notice for outside systems; those without one, such as link_gerado or
 * lembrete, have only the label. NomeDoEvento comes from the keys of the table, so a new entry
 * widens the type by itself.
 */
import type { EventoDoDocumento } from '../tipos'

interface TipoDeEvento {
  rotulo: string
  /** O aviso que os sistemas de fora recebem quando acontece. */
  aviso?: EventoDoDocumento
}

/** O que o histórico de um documento conta. */
export const TIPOS_DE_EVENTO = {
  criado: { rotulo: 'Documento criado', aviso: 'documento.criado' },
  link_gerado: { rotulo: 'Link gerado' },
  falha_no_envio: { rotulo: 'O link não saiu' },
  lembrete: { rotulo: 'Lembrete enviado' },
  visualizado: { rotulo: 'Abriu o documento', aviso: 'documento.visualizado' },
  codigo_enviado: { rotulo: 'Código enviado' },
  codigo_confirmado: { rotulo: 'Código confirmado' },
  evidencia: { rotulo: 'Prova enviada' },
  assinatura_digital: { rotulo: 'Assinatura digital incluída' },
  respondeu: { rotulo: 'Respondeu', aviso: 'signatario.respondeu' },
  concluido: { rotulo: 'Documento concluído', aviso: 'documento.concluido' },
  falha_na_selagem: { rotulo: 'O PDF final não saiu' },
  copia_enviada: { rotulo: 'Cópia final enviada' },
  recusado: { rotulo: 'Documento recusado', aviso: 'documento.recusado' },
  expirado: { rotulo: 'Prazo vencido', aviso: 'documento.expirado' },
  cancelado: { rotulo: 'Documento cancelado', aviso: 'documento.cancelado' },
  arquivado: { rotulo: 'Arquivado' },
  desarquivado: { rotulo: 'Restaurado do arquivo' },
  organizado: { rotulo: 'Pasta e etiquetas' },
  observador_adicionado: { rotulo: 'Observador incluído' },
  signatario_trocado: { rotulo: 'Pessoa trocada' },
  guarda_judicial: { rotulo: 'Guarda por processo judicial' },
  dossie_baixado: { rotulo: 'Dossiê baixado' },
  excluido: { rotulo: 'Excluído', aviso: 'documento.excluido' },
  restaurado: { rotulo: 'Restaurado da lixeira', aviso: 'documento.restaurado' },
} as const satisfies Record<string, TipoDeEvento>

/**
 * satisfies checks each aviso against EventoDoDocumento while the table keeps its own literal
 * keys; annotating it as a Record with string keys instead would lose the list of names here.
 */
export type NomeDoEvento = keyof typeof TIPOS_DE_EVENTO
