import { useCallback, useEffect, useMemo, useState } from 'react'
import { ehDiaIso, ehMes } from '../../calendario/dias'
import { useHoje } from '../../calendario/useHoje'
import { chavesDe } from '../../empresa/chavesDe'
import { useParametrosDaUrl } from '../parametrosDaUrl'
import { listaDasOpcoes, type Opcoes } from './opcoes'

type ValorDoFiltro = string | boolean | number | null

const PAUSA_MS = 500
const SIM = 'sim'
const NAO = 'nao'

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

/** O período de sempre anda com o calendário: a ponta que ficasse fora do endereço seria outra noutro dia. */
const PONTAS_DO_PERIODO: readonly string[] = ['de', 'ate']

/** Só vai para o endereço o que não é o de sempre; as outras chaves ficam como estão. */
function gravarFiltros<F extends object>(filtros: F, padrao: F, lista?: string, atuais = new URLSearchParams()) {
  const novos = new URLSearchParams(atuais)
  const mudou = (chave: keyof F) => escrito(filtros[chave]) !== escrito(padrao[chave])
  const doPeriodo = chavesDe(padrao).filter(chave => PONTAS_DO_PERIODO.includes(chave))
  const outroPeriodo = doPeriodo.some(mudou) ? doPeriodo.filter(chave => padrao[chave]) : []
  // Outros filtros dão outra lista, que começa da primeira página.
  novos.delete(noEndereco('pagina', lista))
  for (const chave of chavesDe(padrao)) {
    if (mudou(chave) || outroPeriodo.includes(chave)) novos.set(noEndereco(chave, lista), escrito(filtros[chave]))
    else novos.delete(noEndereco(chave, lista))
  }
  return novos
}

/** O período proposto anda com o calendário; o que alguém escolheu está no endereço, e um mês é o que se está a ver. */
function usePadraoDeHoje<F extends object>(deSempre: F): F {
  const dia = useHoje()
  const [proposto, propor] = useState({ dia, padrao: deSempre })
  if (proposto.dia === dia) return proposto.padrao
  const pontas = Object.entries(deSempre).filter(
    ([chave, valor]) => PONTAS_DO_PERIODO.includes(chave) && ehDiaIso(valor),
  )
  const padrao = { ...proposto.padrao, ...Object.fromEntries(pontas) }
  propor({ dia, padrao })
  return padrao
}

export type MudarFiltros<F> = (mudanca: Partial<F>) => void

/** O que mudou enquanto se gravava fica para a vez seguinte. */
const semOsGravados = <F extends object>(porGravar: Partial<F>, gravados: Partial<F>) =>
  Object.fromEntries(
    Object.entries(porGravar).filter(([chave, valor]) => valor !== gravados[chave as keyof F]),
  ) as Partial<F>

/**
 * Os filtros de uma lista, guardados no endereço: quem volta a ela, recarrega a página ou abre o link de um colega a
 * encontra igual. Nulo é um número que ninguém disse. Numa tela com mais de uma lista, cada uma diz o seu nome.
 */
export function useFiltrosDaTela<F extends { [Chave in keyof F]: ValorDoFiltro }>(
  deSempre: F,
  lista?: string,
): [filtros: F, mudar: MudarFiltros<F>] {
  const [parametros, trocar] = useParametrosDaUrl()
  const padrao = usePadraoDeHoje(deSempre)
  // Só o que ainda não foi para o endereço; o resto lê-se dele, e nunca há dois que se desmintam.
  const [porGravar, setPorGravar] = useState<Partial<F>>({})
  const lidos = lerFiltros(parametros, padrao, lista)
  const noLugar = String(gravarFiltros(lidos, padrao))
  const escolhidos = String(gravarFiltros({ ...lidos, ...porGravar }, padrao))
  const filtros = useMemo(() => lerFiltros(new URLSearchParams(escolhidos), padrao), [escolhidos, padrao])

  useEffect(() => {
    if (!Object.keys(porGravar).length) return
    const lugar = location.pathname
    function gravar() {
      parar()
      if (location.pathname !== lugar) return
      if (escolhidos !== noLugar)
        trocar(atuais => gravarFiltros({ ...lerFiltros(atuais, padrao, lista), ...porGravar }, padrao, lista, atuais), {
          replace: true,
        })
      setPorGravar(atuais => semOsGravados(atuais, porGravar))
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
  }, [porGravar, escolhidos, noLugar, padrao, lista, trocar])

  return [filtros, useCallback(mudanca => setPorGravar(atuais => ({ ...atuais, ...mudanca })), [])]
}

/**
 * A aba ou a vista de uma tela, também no endereço; uma que não existe vale como a primeira. Quem tem ali o que salvar
 * responde antes de ela mudar.
 */
export function useVistaDaTela<V extends string>(
  chave: string,
  opcoes: Opcoes<V, unknown>,
): [vista: V, mudar: (vista: V) => void] {
  const [parametros, trocar] = useParametrosDaUrl()
  // O endereço já mudou, e uma tela demorada só o saberia depois.
  const [, redesenhar] = useState({})
  const valores = listaDasOpcoes(opcoes).map(({ id }) => id)
  const primeira = valores[0]!
  const vista = valores.find(valor => valor === parametros.get(chave)) ?? primeira
  const mudar = useCallback(
    (nova: V) => {
      trocar(atuais => gravarFiltros({ [chave]: nova }, { [chave]: primeira }, undefined, atuais), { replace: true })
      redesenhar({})
    },
    [chave, primeira, trocar],
  )
  return [vista, mudar]
}
