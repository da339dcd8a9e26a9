import { useCallback, useLayoutEffect, useRef } from 'react'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useNavegar } from './navegar'

const lugarNoHistorico = (): number => history.state?.idx ?? 0

const SEM_OUTROS: Readonly<Record<string, string>> = {}

/** O registro que ocupa o lugar da lista, pelo nome dele no endereço: "?contrato=…". `daLista` fica: a aba em que ela está. */
export function useRegistroAberto(nome: string, daLista = SEM_OUTROS) {
  const [endereco] = useParametrosDaUrl()
  const navegar = useNavegar()
  const lista = useRef<number | null>(null)
  const abrir = useCallback(
    (id: string) => {
      lista.current = lugarNoHistorico()
      void navegar({ search: String(new URLSearchParams({ ...daLista, [nome]: id })) })
    },
    [navegar, nome, daLista],
  )
  // Voltar no histórico devolve a lista com os filtros e rolada até onde estava; quem chegou por um link não tem lista atrás.
  const voltar = () => {
    const passos = lista.current === null ? 0 : lista.current - lugarNoHistorico()
    if (passos < 0) void navegar(passos)
    else void navegar({ search: String(new URLSearchParams(daLista)) })
  }
  const aberto = endereco.get(nome)
  // O registro começa do alto, por mais rolada que a lista estivesse.
  useLayoutEffect(() => {
    if (aberto) document.querySelector('main')?.scrollTo(0, 0)
  }, [aberto])
  return { aberto, abrir, voltar }
}
