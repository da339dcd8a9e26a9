import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { LISTA_ABERTA, type MudarLista } from './estadoDaLista'
import { SEM_FILTRO } from './filtrarPessoas'

/** A busca e os filtros ficam no endereço; quem foi marcado e a disposição, enquanto a tela está aberta. */
export function useEstadoDaLista() {
  const [{ busca }, buscar] = useFiltrosDaTela({ busca: '' })
  const [filtro, filtrar] = useFiltrosDaTela(SEM_FILTRO)
  const [resto, setResto] = useState(LISTA_ABERTA)
  const estado = useMemo(() => ({ ...resto, busca, filtro }), [resto, busca, filtro])
  const ultimo = useRef(estado)
  useEffect(() => {
    ultimo.current = estado
  }, [estado])

  const mudar = useCallback<MudarLista>(
    pedida => {
      const mudanca = typeof pedida === 'function' ? pedida(ultimo.current) : pedida
      ultimo.current = { ...ultimo.current, ...mudanca }
      setResto(ultimo.current)
      if (mudanca.busca !== undefined) buscar({ busca: mudanca.busca })
      if (mudanca.filtro) filtrar(mudanca.filtro)
    },
    [buscar, filtrar],
  )
  return { estado, mudar }
}
