const LINHAS_POR_PAGINA = 5

export interface JanelaDePaginas {
  porPagina: number
  paginas: number
  /** A partir de 0. */
  pagina: number
  /** O trecho da lista que se mostra, sem o do fim. */
  inicio: number
  fim: number
}

const parteInteira = (valor: number): number => (Number.isFinite(valor) ? Math.trunc(valor) : 0)

/** `corte` é quantas linhas cada página perde para caber. */
export function paginar(total: number, porPagina: number, corte: number, pagina: number): JanelaDePaginas {
  const linhas = Math.max(0, parteInteira(total))
  const pedidas = parteInteira(porPagina)
  const cabem = Math.max(1, (pedidas > 0 ? pedidas : LINHAS_POR_PAGINA) - Math.max(0, parteInteira(corte)))
  const paginas = Math.max(1, Math.ceil(linhas / cabem))
  const atual = Math.min(paginas - 1, Math.max(0, parteInteira(pagina)))
  return {
    porPagina: cabem,
    paginas,
    pagina: atual,
    inicio: Math.min(linhas, atual * cabem),
    fim: Math.min(linhas, (atual + 1) * cabem),
  }
}
