import { lazy, Suspense, useCallback, useRef } from 'react'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina } from '@/data/ui/pagina/Pagina'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useNavegar } from '@/shell/inicio/navegar'
import { ListaDePessoas } from './ListaDePessoas'
import { useEstadoDaLista } from './useEstadoDaLista'

const Ficha = lazy(async () => ({ default: (await import('../ficha/Ficha')).Ficha }))

const lugarNoHistorico = (): number => history.state?.idx ?? 0

/** A lista dos colaboradores e, com "?ficha=" no endereço, a ficha de um deles. */
export function FuncionariosPage() {
  const [endereco] = useParametrosDaUrl()
  const navegar = useNavegar()
  const { estado, mudar } = useEstadoDaLista()
  const lista = useRef<number | null>(null)
  const abrir = useCallback(
    (ficha: string) => {
      lista.current = lugarNoHistorico()
      void navegar({ search: String(new URLSearchParams({ ficha })) })
    },
    [navegar],
  )
  // Voltar no histórico devolve a lista rolada até onde estava; quem chegou por um link não tem lista atrás.
  const voltar = () => {
    const passos = lista.current === null ? 0 : lista.current - lugarNoHistorico()
    if (passos < 0) void navegar(passos)
    else void navegar({ search: '' })
  }
  if (!endereco.get('ficha')) return <ListaDePessoas estado={estado} mudar={mudar} abrirFicha={abrir} />
  const carregando = (
    <Pagina>
      <Esqueleto linhas={5} altura="h-24" />
    </Pagina>
  )
  return (
    <Suspense fallback={carregando}>
      <Ficha voltar={voltar} />
    </Suspense>
  )
}
