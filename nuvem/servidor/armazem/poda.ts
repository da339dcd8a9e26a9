const DIA = 86_400_000

export const INTERVALO_DA_PODA = DIA

/**
 * Até quando se esquece cada coisa. As gravações são lembradas por mais tempo do que uma página guarda as suas na
 * fila; os apagados, pelo tempo em que ainda vale a pena mandar a quem volta só o que mudou.
 */
export const prazosDaPoda = (agora = Date.now()) => ({
  gravacoes: agora - 60 * DIA,
  apagados: agora - 45 * DIA,
  /** Só serve a um processo que esteve por instantes sem o banco. */
  diario: agora - 2 * DIA,
})

/** O que ficou por podar sai da próxima vez; não é motivo para o servidor cair. */
export const avisarDaPoda = (erro: unknown): void => console.error('[armazém] a poda falhou', erro)
