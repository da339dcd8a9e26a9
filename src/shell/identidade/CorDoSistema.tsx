import { useEffect } from 'react'
import { ajustarCorDoNavegador, aplicarCorDoSistema, lembrarCorDoSistema } from './aplicar'
import { useIdentidadeVisual } from './useIdentidadeVisual'

/** Não desenha nada: pinta o sistema inteiro com a cor do ambiente. */
export function CorDoSistema() {
  const { carregado, corDoSistema } = useIdentidadeVisual()
  useEffect(() => {
    if (!carregado) return
    aplicarCorDoSistema(corDoSistema)
    lembrarCorDoSistema(corDoSistema)
    ajustarCorDoNavegador(corDoSistema)
  }, [carregado, corDoSistema])
  return null
}
