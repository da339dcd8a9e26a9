import type { AchadoDaAuditoria, LiberacaoDaTriagem } from '../tipos'

export const MINIMO_JUSTIFICATIVA_DA_TRIAGEM = 15

export const validarJustificativaDaTriagem = (texto: string | undefined): string | null =>
  (texto ?? '').trim().length < MINIMO_JUSTIFICATIVA_DA_TRIAGEM
    ? `Escreva por que a fatura pode sair assim (pelo menos ${MINIMO_JUSTIFICATIVA_DA_TRIAGEM} letras).`
    : null

export const registroDeLiberacao = ({
  achados,
  justificativa,
  ...autoria
}: Omit<LiberacaoDaTriagem, 'achados'> & { achados: readonly AchadoDaAuditoria[] }): LiberacaoDaTriagem => ({
  ...autoria,
  justificativa: justificativa.trim(),
  achados: achados.map(({ texto }) => texto),
})
