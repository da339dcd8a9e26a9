import type { Tom } from '@/data/ui/avisos/Selo'
import type { SituacaoDoEventoEsocial } from './tipos'

const NOMES: Readonly<Record<string, string>> = {
  'S-2190': 'Admissão preliminar',
  'S-2200': 'Admissão',
  'S-2205': 'Mudança de dados pessoais',
  'S-2206': 'Mudança de contrato',
  'S-2210': 'Comunicação de acidente',
  'S-2220': 'Exame ocupacional',
  'S-2230': 'Afastamento',
  'S-2240': 'Condições do ambiente de trabalho',
  'S-2298': 'Reintegração',
  'S-2299': 'Desligamento',
  'S-2300': 'Início sem vínculo',
  'S-2306': 'Mudança sem vínculo',
  'S-2399': 'Término sem vínculo',
  'S-1200': 'Remuneração do mês',
  'S-1210': 'Pagamentos do mês',
  'S-3000': 'Exclusão',
}

export const rotuloDoEvento = (codigo: string): string => (NOMES[codigo] ? `${codigo} · ${NOMES[codigo]}` : codigo)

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
