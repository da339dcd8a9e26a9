/*
 * Holds the words and tones in which events and batches are shown. Both situation maps are Records
 * over the types in ./tipos, so a new situation doesn't compile until it has its label and tone
 * here.
 */
import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import type { Tom } from '@/data/ui/avisos/Selo'
import type { SituacaoDoEventoEsocial, SituacaoDoLote } from './tipos'

/** Os que este sistema não monta, mas podem vir do governo. */
const DE_FORA: Readonly<Record<string, string>> = {
  'S-2210': 'Comunicação de acidente',
  'S-2220': 'Exame ocupacional',
  'S-2240': 'Condições do ambiente de trabalho',
  'S-2300': 'Início sem vínculo',
  'S-2306': 'Mudança sem vínculo',
  'S-2399': 'Término sem vínculo',
}

/**
 * The catalogue answers first and DE_FORA second, which gives "S-2210 · Comunicação de acidente".
 * A code found in neither is shown bare.
 */
export function rotuloDoEvento(codigo: string): string {
  const nome = doCatalogo(codigo)?.nome ?? DE_FORA[codigo]
  return nome ? `${codigo} · ${nome}` : codigo
}

export const situacoesDoEvento: Readonly<Record<SituacaoDoEventoEsocial, { rotulo: string; tom: Tom }>> = {
  rascunho: { rotulo: 'Rascunho', tom: 'atencao' },
  aguardando_dependencia: { rotulo: 'Espera outro evento', tom: 'info' },
  na_fila: { rotulo: 'Na fila', tom: 'info' },
  enviado: { rotulo: 'No governo', tom: 'info' },
  aceito: { rotulo: 'Aceito', tom: 'ok' },
  rejeitado: { rotulo: 'Rejeitado', tom: 'grave' },
  descartado: { rotulo: 'Descartado', tom: 'neutro' },
  substituido: { rotulo: 'Substituído', tom: 'neutro' },
  excluido: { rotulo: 'Excluído', tom: 'neutro' },
  cancelado: { rotulo: 'Cancelado', tom: 'neutro' },
}

/**
 * The same key can read differently from an event's: a batch that is rejeitado shows "Recusado". A
 * batch that falhou is toned as a warning, not as grave.
 */
export const situacoesDoLote: Readonly<Record<SituacaoDoLote, { rotulo: string; tom: Tom }>> = {
  montado: { rotulo: 'Pronto para sair', tom: 'info' },
  enviando: { rotulo: 'Enviando', tom: 'info' },
  enviado: { rotulo: 'No governo', tom: 'info' },
  processado: { rotulo: 'Processado', tom: 'ok' },
  rejeitado: { rotulo: 'Recusado', tom: 'grave' },
  falhou: { rotulo: 'Falhou', tom: 'atencao' },
}
