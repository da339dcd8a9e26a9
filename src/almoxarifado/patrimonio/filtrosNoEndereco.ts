import type { FiltrosDoPatrimonio } from '../bens/filtrarAtivos'

/** Os filtros da lista, como ficam no endereço. */
export const SEM_FILTROS = {
  busca: '',
  categoria: '',
  postoId: '',
  estado: '',
  responsavelId: '',
  clienteId: '',
  posseTipo: '',
  propriedade: '',
  vencendo: '',
  garantia: '',
  semConferir: '',
  parado: '',
  termo: '',
  perda: '',
  criticidade: '',
  fornecedor: '',
  faltando: '',
  somenteDesligados: false,
  preventivaAtrasada: false,
  comAlerta: false,
  /** O que a pendência ou a barra que abriu a lista disse dela. */
  titulo: '',
}

export type FiltrosNoEndereco = typeof SEM_FILTROS

/** O bem que teve baixa só aparece a quem o procura. */
export function filtrosDaLista({ titulo: _, ...filtros }: FiltrosNoEndereco): FiltrosDoPatrimonio {
  const querBaixados = filtros.estado === 'baixado' || filtros.perda !== ''
  return { ...(filtros as FiltrosDoPatrimonio), naoBaixado: !querBaixados }
}

export const paraOEndereco = (filtro: FiltrosDoPatrimonio, titulo = ''): FiltrosNoEndereco => {
  const { naoBaixado: _, ...outros } = filtro
  return { ...SEM_FILTROS, ...outros, titulo } as FiltrosNoEndereco
}

/** Para abrir a lista de outra aba da tela. */
export const enderecoDaLista = (filtro: FiltrosDoPatrimonio, titulo: string): URLSearchParams =>
  new URLSearchParams(
    Object.entries(paraOEndereco(filtro, titulo)).flatMap(([chave, valor]) =>
      valor ? [[chave, valor === true ? 'sim' : String(valor)]] : [],
    ),
  )
