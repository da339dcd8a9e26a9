/*
 * Holds the labels shown for trocas and remanejos, and the shared rule for the shortest written
 * motive.
 */
import type { Remanejo, TrocaDeEscala } from '../tipos'

export const ehPermuta = ({ tipo }: Pick<TrocaDeEscala, 'tipo'>): boolean => tipo === 'permuta'

export const TIPOS_DE_TROCA: Readonly<Record<TrocaDeEscala['tipo'], string>> = {
  permuta: 'Permuta',
  repasse: 'Repasse',
}

export const ESTADOS_DA_TROCA: Readonly<Record<TrocaDeEscala['estado'], string>> = {
  pedida: 'Pedida',
  aprovada: 'Valendo',
  desfeita: 'Desfeita',
}

export const ESTADOS_DO_REMANEJO: Readonly<Record<Remanejo['estado'], string>> = {
  valendo: 'Valendo',
  encerrado: 'Encerrado antes',
  desfeito: 'Desfeito',
}

export const MOTIVOS_DO_REMANEJO: Readonly<Record<string, string>> = {
  ferias: 'Cobrir férias',
  afastamento: 'Cobrir afastamento',
  vaga: 'Vaga em aberto no destino',
  reforco: 'Reforço pedido pelo cliente',
  treinamento: 'Treinamento',
  outro: 'Outro motivo',
}

/**
 * 'outro' gives way to the written text, or to its own label when there is none. A motive missing
 * from the table is shown as stored.
 */
export const textoDoMotivoDoRemanejo = ({ motivo, motivoTexto }: Pick<Remanejo, 'motivo' | 'motivoTexto'>): string =>
  (motivo === 'outro' && motivoTexto) || MOTIVOS_DO_REMANEJO[motivo] || motivo

/** Todo motivo escrito que fica num registro de troca ou de remanejo. */
export const MINIMO_DO_MOTIVO = 3
/**
 * Outer spaces do not count: " ok " has 2 characters and is too short, "gripe" passes. Null and
 * undefined count as zero.
 */
export const motivoCurto = (motivo: string | null | undefined): boolean =>
  (motivo ?? '').trim().length < MINIMO_DO_MOTIVO
