import { useEffect, useRef } from 'react'
import { useNavigate, useSearchParams } from 'react-router'

/** Abre um caminho do sistema sem recarregar a página. */
export const useNavegar = useNavigate

type ParametrosNovos =
  URLSearchParams | Record<string, string> | ((atuais: URLSearchParams) => URLSearchParams | Record<string, string>)

interface OpcoesDaTroca {
  /** Sem uma entrada nova no histórico: voltar sai da tela, em vez de desfazer o filtro. */
  replace?: boolean
}

/** Os parâmetros do endereço e como trocá-los sem sair da tela. Duas trocas seguidas se somam. */
export function useParametrosDaUrl(): [URLSearchParams, (novos: ParametrosNovos, opcoes?: OpcoesDaTroca) => void] {
  const [parametros, trocarTodos] = useSearchParams()
  const ultimos = useRef(parametros)
  useEffect(() => {
    ultimos.current = parametros
  }, [parametros])
  return [
    parametros,
    (novos, opcoes) => {
      const trocados = typeof novos === 'function' ? novos(new URLSearchParams(ultimos.current)) : novos
      ultimos.current = new URLSearchParams(trocados)
      trocarTodos(ultimos.current, opcoes)
    },
  ]
}
