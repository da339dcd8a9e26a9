/*
 * Gathers the list's state from three places into one object and gives a single function to change
 * it. The search and filter come from useFiltrosDaTela, the layout starts from what the device
 * kept, and the rest lives in React state. Changes pass through mudar, which sends each part to
 * where it is kept.
 */
import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { guardarNoAparelho, lerDoAparelho } from '@/shell/aparelho/guardados'
import { type EstadoDaLista, LISTA_ABERTA, type MudarLista } from './estadoDaLista'
import { SEM_FILTRO } from './filtrarPessoas'

const CHAVE_DA_DISPOSICAO = 'colaboradores:disposicao'

/** No celular, uma linha não tem lugar para os botões da pessoa. */
function disposicaoDeSempre(): EstadoDaLista['disposicao'] {
  const guardada = lerDoAparelho(CHAVE_DA_DISPOSICAO)
  if (guardada === 'cartoes' || guardada === 'linhas') return guardada
  return window.innerWidth < 640 ? 'cartoes' : LISTA_ABERTA.disposicao
}

/** A busca e os filtros ficam no endereço; a disposição, no aparelho; quem foi marcado, enquanto a tela está aberta. */
export function useEstadoDaLista() {
  const [{ busca }, buscar] = useFiltrosDaTela({ busca: '' })
  const [filtro, filtrar] = useFiltrosDaTela(SEM_FILTRO)
  const [resto, setResto] = useState(() => ({ ...LISTA_ABERTA, disposicao: disposicaoDeSempre() }))
  // busca and filtro come last so that they override the copies that mudar also leaves in resto.
  const estado = useMemo(() => ({ ...resto, busca, filtro }), [resto, busca, filtro])
  const ultimo = useRef(estado)
  useEffect(() => {
    ultimo.current = estado
  }, [estado])

  const mudar = useCallback<MudarLista>(
    pedida => {
      const mudanca = typeof pedida === 'function' ? pedida(ultimo.current) : pedida
      // The ref moves on at once, without waiting for a render, so a second call in the same event
      // builds on the first instead of undoing it.
      ultimo.current = { ...ultimo.current, ...mudanca }
      setResto(ultimo.current)
      if (mudanca.disposicao) guardarNoAparelho(CHAVE_DA_DISPOSICAO, mudanca.disposicao)
      if (mudanca.busca !== undefined) buscar({ busca: mudanca.busca })
      if (mudanca.filtro) filtrar(mudanca.filtro)
    },
    [buscar, filtrar],
  )
  return { estado, mudar }
}
