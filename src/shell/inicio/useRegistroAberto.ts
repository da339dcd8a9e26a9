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
  const irParaALista = (opcoes?: { replace: boolean }) =>
    navegar({ search: String(new URLSearchParams(daLista)) }, opcoes)
  const passosAteALista = () => (lista.current === null ? 0 : lista.current - lugarNoHistorico())
  // Voltar no histórico devolve a lista com os filtros e rolada até onde estava; quem chegou por um link não tem lista atrás.
  const voltar = () => {
    const passos = passosAteALista()
    if (passos < 0) void navegar(passos)
    else void irParaALista()
  }
  /**
   * Volta do que se preenche uma vez só. O histórico demora a andar, e pode avançar outra vez: recarregar nesse instante, ou
   * avançar depois, abriria outro em branco a quem já o fez.
   */
  const terminar = async () => {
    const passos = passosAteALista()
    await irParaALista({ replace: true })
    if (passos < 0) await navegar(passos)
  }
  const aberto = endereco.get(nome)
  // O registro começa do alto, por mais rolada que a lista estivesse.
  useLayoutEffect(() => {
    if (aberto) document.querySelector('main')?.scrollTo(0, 0)
  }, [aberto])
  return { aberto, abrir, voltar, terminar }
}
