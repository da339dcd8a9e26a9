/*
 * Switches between the list of people and one person's ficha, depending on whether a record is
 * open. The list's state is held here, above the switch, so it outlives the list while a ficha is
 * shown.
 */
import { lazy, Suspense } from 'react'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina } from '@/data/ui/pagina/Pagina'
import { useRegistroAberto } from '@/shell/inicio/useRegistroAberto'
import { ListaDePessoas } from './ListaDePessoas'
import { useEstadoDaLista } from './useEstadoDaLista'

/**
 * lazy expects a default export, and Ficha is a named one.
 */
const Ficha = lazy(async () => ({ default: (await import('../ficha/Ficha')).Ficha }))

/** A lista dos colaboradores e, com "?ficha=" no endereço, a ficha de um deles. */
export function FuncionariosPage() {
  const { estado, mudar } = useEstadoDaLista()
  const { aberto, abrir, voltar } = useRegistroAberto('ficha')
  if (!aberto) return <ListaDePessoas estado={estado} mudar={mudar} abrirFicha={abrir} />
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
