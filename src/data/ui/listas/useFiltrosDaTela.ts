import { useCallback, useEffect, useState } from 'react'
import { ehDiaIso, ehMes } from '../../calendario/dias'
import { useParametrosDaUrl } from '../parametrosDaUrl'

type ValorDoFiltro = string | boolean | number | null

const PAUSA_MS = 500
const SIM = 'sim'
const NAO = 'nao'

const chavesDe = <F extends object>(padrao: F) => Object.keys(padrao) as (keyof F & string)[]

/** Duas listas da mesma tela não dividem as chaves: a segunda põe o seu nome antes. */
const noEndereco = (chave: string, lista?: string) => (lista ? `${lista}-${chave}` : chave)

function comoO(deSempre: unknown, valor: string): ValorDoFiltro {
  if (typeof deSempre === 'boolean') return valor === SIM
  if (typeof deSempre === 'string') {
    // Um endereço escrito à mão pode pedir um mês ou um dia que não há.
    const impossivel = valor && [ehMes, ehDiaIso].some(tem => tem(deSempre) && !tem(valor))
    return impossivel ? deSempre : valor
  }
  return valor && Number.isFinite(Number(valor)) ? Number(valor) : null
}

function lerFiltros<F extends object>(parametros: URLSearchParams, padrao: F, lista?: string): F {
  const lidos = { ...padrao }
  for (const chave of chavesDe(padrao)) {
    const valor = parametros.get(noEndereco(chave, lista))
    if (valor !== null) lidos[chave] = comoO(padrao[chave], valor) as F[typeof chave]
  }
  return lidos
}

const escrito = (valor: unknown) => (typeof valor === 'boolean' ? (valor ? SIM : NAO) : String(valor ?? ''))

/** Só vai para o endereço o que não é o de sempre; as outras chaves ficam como estão. */
function gravarFiltros<F extends object>(filtros: F, padrao: F, lista?: string, atuais = new URLSearchParams()) {
  const novos = new URLSearchParams(atuais)
  // Outros filtros dão outra lista, que começa da primeira página.
  novos.delete(noEndereco('pagina', lista))
  for (const chave of chavesDe(padrao)) {
    const valor = escrito(filtros[chave])
    if (valor === escrito(padrao[chave])) novos.delete(noEndereco(chave, lista))
    else novos.set(noEndereco(chave, lista), valor)
  }
  return novos
}

type Mudanca<F> = Partial<F> | ((atuais: F) => Partial<F>)
export type MudarFiltros<F> = (mudanca: Mudanca<F>) => void

/**
 * Os filtros de uma lista, guardados no endereço: quem volta a ela, recarrega a página ou abre o link de um colega a
 * encontra igual. Nulo é um número que ninguém disse. Numa tela com mais de uma lista, cada uma diz o seu nome.
 */
export function useFiltrosDaTela<F extends { [Chave in keyof F]: ValorDoFiltro }>(
  deSempre: F,
  lista?: string,
): [filtros: F, mudar: MudarFiltros<F>] {
  const [parametros, trocar] = useParametrosDaUrl()
  const [padrao] = useState(deSempre)
  const lidos = lerFiltros(parametros, padrao, lista)
  const chegou = String(gravarFiltros(lidos, padrao))
  const [estado, setEstado] = useState({ filtros: lidos, visto: chegou, gravado: chegou })
  const { filtros, gravado } = estado

  // O que a própria tela gravou chega depois, quando já se digitou mais: só vale o que veio de um link ou do voltar.
  if (chegou !== estado.visto)
    setEstado(chegou === gravado ? { ...estado, visto: chegou } : { filtros: lidos, visto: chegou, gravado: chegou })

  useEffect(() => {
    const novo = String(gravarFiltros(filtros, padrao))
    if (novo === gravado) return
    const lugar = location.pathname
    function gravar() {
      parar()
      if (location.pathname !== lugar) return
      setEstado(atual => ({ ...atual, gravado: novo }))
      trocar(atuais => gravarFiltros(filtros, padrao, lista, atuais), { replace: true })
    }
    // Uma escolha vai na hora; o que se digita, na pausa, ou antes de se abrir o que se achou.
    const digitando = document.activeElement?.matches('input, textarea')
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
  }, [filtros, gravado, padrao, lista, trocar])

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

/** A aba ou a vista de uma tela, também no endereço; uma que não existe vale como a primeira. */
export function useVistaDaTela<V extends string>(
  chave: string,
  opcoes: readonly { valor: V }[],
): [vista: V, mudar: (vista: V) => void] {
  const primeira = opcoes[0]!.valor
  const [escolha, mudar] = useFiltrosDaTela<Record<string, string>>({ [chave]: primeira })
  const vista = opcoes.find(({ valor }) => valor === escolha[chave])?.valor ?? primeira
  return [vista, useCallback((nova: V) => mudar({ [chave]: nova }), [chave, mudar])]
}
