import { useCallback, useState } from 'react'
import { useSearchParams } from 'react-router'
import { Ficha } from '../ficha/Ficha'
import { type EstadoDaLista, LISTA_ABERTA, type MudarLista } from './estadoDaLista'
import { ListaDePessoas } from './ListaDePessoas'

/** A lista dos colaboradores e, com "?ficha=" no endereço, a ficha de um deles. */
export function FuncionariosPage() {
  const [parametros, setParametros] = useSearchParams()
  const [estado, setEstado] = useState<EstadoDaLista>(LISTA_ABERTA)
  const mudar = useCallback<MudarLista>(
    mudanca => setEstado(atual => ({ ...atual, ...(typeof mudanca === 'function' ? mudanca(atual) : mudanca) })),
    [],
  )
  const abrir = useCallback((id: string) => setParametros({ ficha: id }), [setParametros])
  if (parametros.get('ficha')) return <Ficha voltar={() => setParametros({})} />
  return <ListaDePessoas estado={estado} mudar={mudar} abrirFicha={abrir} />
}
