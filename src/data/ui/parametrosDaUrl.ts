import { use, useCallback, useEffect, useMemo, useRef } from 'react'
import { UNSAFE_DataRouterContext as DoRoteador, type Location, useLocation, useNavigate } from 'react-router'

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

/** O que já se pediu a partir de cada lugar, enquanto o roteador não chega ao novo: a troca seguinte parte daqui. */
const pedidos = new WeakMap<Location, URLSearchParams>()

/**
 * Os parâmetros do endereço e como trocá-los sem sair da tela. Trocas seguidas se somam, também as de outras peças.
 *
 * Numa tela demorada, o React ainda desenha um lugar quando o roteador já está no seguinte. Quem partisse do desenhado
 * desfaria a última escolha da pessoa: vale o lugar do roteador.
 */
export function useParametrosDaUrl(): [URLSearchParams, (novos: ParametrosNovos, opcoes?: OpcoesDaTroca) => void] {
  const desenhado = useLocation()
  const navegar = useNavigate()
  const roteador = use(DoRoteador)?.router
  /** A tela de que se saiu fica à vista até a outra se abrir: não lê os parâmetros dela, nem lhe põe os seus. */
  function ondeEsta(): Location | null {
    const lugar = roteador?.state.location ?? desenhado
    return lugar.pathname === desenhado.pathname ? lugar : null
  }
  const agora = useRef({ ondeEsta, navegar })
  useEffect(() => {
    agora.current = { ondeEsta, navegar }
  })
  const trocar = useCallback((novos: ParametrosNovos, opcoes?: OpcoesDaTroca) => {
    const lugar = agora.current.ondeEsta()
    if (!lugar) return
    const atuais = new URLSearchParams(pedidos.get(lugar) ?? lugar.search)
    const trocados = new URLSearchParams(typeof novos === 'function' ? novos(atuais) : novos)
    pedidos.set(lugar, trocados)
    // Ou já se chegou, ou quem tem o que salvar ficou onde estava.
    Promise.resolve(agora.current.navegar(`?${trocados}`, opcoes)).finally(() => {
      if (pedidos.get(lugar) === trocados) pedidos.delete(lugar)
    })
  }, [])
  // Nunca o que só se pediu: quem tem o que salvar pode ficar, e a tela já teria largado o que se digitou.
  const { search } = ondeEsta() ?? desenhado
  return [useMemo(() => new URLSearchParams(search), [search]), trocar]
}

/**
 * A chave de uma tela que abre pelo que um link lhe pede: com outro link, ou pelo menu, ela começa de novo, e não fica no que o
 * primeiro pediu.
 */
export function useChaveDoLink(...nomes: string[]): string {
  const [parametros] = useParametrosDaUrl()
  return nomes.map(nome => parametros.get(nome) ?? '').join(' ')
}
