import { useCallback, useEffect, useRef, useState } from 'react'
import { useParametrosDaUrl } from '../parametrosDaUrl'

type ValorDoFiltro = string | boolean

const PAUSA_MS = 300
const SIM = 'sim'
const NAO = 'nao'

const chavesDe = <F extends object>(padrao: F) => Object.keys(padrao) as (keyof F & string)[]

export function lerFiltros<F extends object>(parametros: URLSearchParams, padrao: F): F {
  const lidos = { ...padrao }
  for (const chave of chavesDe(padrao)) {
    const valor = parametros.get(chave)
    if (valor !== null) lidos[chave] = (typeof padrao[chave] === 'boolean' ? valor === SIM : valor) as F[typeof chave]
  }
  return lidos
}

const escrito = (valor: unknown) => (typeof valor === 'boolean' ? (valor ? SIM : NAO) : String(valor ?? ''))

/** Só vai para o endereço o que não é o de sempre; as outras chaves ficam como estão. */
export function gravarFiltros<F extends object>(
  filtros: F,
  padrao: F,
  atuais = new URLSearchParams(),
): URLSearchParams {
  const novos = new URLSearchParams(atuais)
  for (const chave of chavesDe(padrao))
    if (escrito(filtros[chave]) === escrito(padrao[chave])) novos.delete(chave)
    else novos.set(chave, escrito(filtros[chave]))
  return novos
}

const ehPagina = (chave: string) => /(^|-)pagina$/.test(chave)

/** Outra lista começa da primeira página. */
function voltarAoComeco(parametros: URLSearchParams): URLSearchParams {
  for (const chave of [...parametros.keys()].filter(ehPagina)) parametros.delete(chave)
  return parametros
}

type Mudanca<F> = Partial<F> | ((atuais: F) => Partial<F>)

/**
 * Os filtros de uma lista, guardados no endereço: quem volta a ela, recarrega a página ou abre o link de um colega a
 * encontra igual. Os valores são textos ou sim e não; duas listas da mesma tela usam chaves diferentes.
 */
export function useFiltrosDaTela<F extends { [Chave in keyof F]: ValorDoFiltro }>(
  deSempre: F,
): [filtros: F, mudar: (mudanca: Mudanca<F>) => void] {
  const [parametros, trocar] = useParametrosDaUrl()
  const [padrao] = useState(deSempre)
  const lidos = lerFiltros(parametros, padrao)
  const noEndereco = String(gravarFiltros(lidos, padrao))
  const [estado, setEstado] = useState({ filtros: lidos, visto: noEndereco, gravado: noEndereco })
  const { filtros, gravado } = estado

  // O que a própria tela gravou chega depois, quando já se digitou mais: só vale o que veio de um link ou do voltar.
  if (noEndereco !== estado.visto)
    setEstado(
      noEndereco === gravado
        ? { ...estado, visto: noEndereco }
        : { filtros: lidos, visto: noEndereco, gravado: noEndereco },
    )

  const mudouEm = useRef(-PAUSA_MS)
  useEffect(() => {
    const novo = String(gravarFiltros(filtros, padrao))
    if (novo === gravado) return
    const lugar = location.pathname
    function gravar() {
      parar()
      if (location.pathname !== lugar) return
      setEstado(atual => ({ ...atual, gravado: novo }))
      const viraPagina = chavesDe(padrao).some(ehPagina)
      trocar(atuais => gravarFiltros(filtros, padrao, viraPagina ? atuais : voltarAoComeco(atuais)), { replace: true })
    }
    // Uma escolha vai na hora; quem digita, a cada pausa, ou antes de abrir o que achou.
    const digitando = performance.now() - mudouEm.current < PAUSA_MS
    mudouEm.current = performance.now()
    const relogio = setTimeout(gravar, digitando ? PAUSA_MS : 0)
    const saida = new AbortController()
    const opcoes = { capture: true, signal: saida.signal }
    addEventListener('pointerdown', gravar, opcoes)
    addEventListener('keydown', ({ key }) => key === 'Enter' && gravar(), opcoes)
    function parar() {
      clearTimeout(relogio)
      saida.abort()
    }
    return parar
  }, [filtros, gravado, padrao, trocar])

  const mudar = useCallback(
    (mudanca: Mudanca<F>) =>
      setEstado(atual => ({
        ...atual,
        filtros: { ...atual.filtros, ...(typeof mudanca === 'function' ? mudanca(atual.filtros) : mudanca) },
      })),
    [],
  )
  return [filtros, mudar]
}
