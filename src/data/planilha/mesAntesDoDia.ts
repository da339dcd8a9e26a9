const PARTES_DA_DATA = /^(\d{1,2})[/.-](\d{1,2})[/.-](?:\d{4}|\d{2})(?!\d)/

/** Numa coluna com o mês antes do dia, só as datas depois do dia 12 não existem: as outras se leem trocadas, sem erro. */
export function avisoDoMesAntesDoDia(coluna: readonly unknown[]): string | null {
  for (const celula of coluna) {
    const [escrita, mes, dia] = PARTES_DA_DATA.exec(String(celula ?? '').trim()) ?? []
    if (Number(mes) <= 12 && Number(dia) > 12 && Number(dia) <= 31)
      return `“${escrita}” tem o mês antes do dia: as outras datas desta coluna podem entrar trocadas. Ponha o dia primeiro na planilha e escolha o arquivo de novo.`
  }
  return null
}
