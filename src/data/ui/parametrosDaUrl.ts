import { useCallback, useEffect, useRef } from 'react'
import { type Location, useLocation, useSearchParams } from 'react-router'

type ParametrosNovos =
  URLSearchParams | Record<string, string> | ((atuais: URLSearchParams) => URLSearchParams | Record<string, string>)

interface OpcoesDaTroca {
  /** Sem uma entrada nova no histórico: voltar sai da tela, em vez de desfazer o filtro. */
  replace?: boolean
}

/** Troca só estes parâmetros; um valor vazio tira o dele. */
export const comParametros = (mudanca: Record<string, string>) => (atuais: URLSearchParams) => {
  for (const [nome, valor] of Object.entries(mudanca)) {
    if (valor) atuais.set(nome, valor)
    else atuais.delete(nome)
  }
  return atuais
}

/** O que já se pediu a partir de cada lugar: até a tela chegar ao novo, a troca seguinte parte daqui. */
const pedidos = new WeakMap<Location, URLSearchParams>()

/** Os parâmetros do endereço e como trocá-los sem sair da tela. Trocas seguidas se somam, também as de outras peças. */
export function useParametrosDaUrl(): [URLSearchParams, (novos: ParametrosNovos, opcoes?: OpcoesDaTroca) => void] {
  const lugar = useLocation()
  const [parametros, trocarTodos] = useSearchParams()
  const agora = useRef({ lugar, trocarTodos })
  useEffect(() => {
    agora.current = { lugar, trocarTodos }
  }, [lugar, trocarTodos])
  const trocar = useCallback((novos: ParametrosNovos, opcoes?: OpcoesDaTroca) => {
    const { lugar, trocarTodos } = agora.current
    const atuais = new URLSearchParams(pedidos.get(lugar) ?? lugar.search)
    const trocados = new URLSearchParams(typeof novos === 'function' ? novos(atuais) : novos)
    pedidos.set(lugar, trocados)
    trocarTodos(trocados, opcoes)
  }, [])
  return [parametros, trocar]
}
