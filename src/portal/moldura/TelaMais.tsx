/*
 * Lists the screens that have no button of their own in the bar, followed by the exit row, which
 * only asks to leave: the confirmation is opened by whoever supplied pedirSaida.
 */
import { LogOut } from 'lucide-react'
import { CabecalhoDaTela } from './blocos/cabecalhos'
import { GrupoDeLinhas } from './blocos/kit'
import { LinhaDaLista } from './blocos/listas'
import { ListaDeTelas } from './ListaDeTelas'
import { foraDaBarra } from './menu'
import type { PropsDaTela } from './telasDoPortal'
import { useMenuDoPortal } from './useMenuDoPortal'

export const TelaMais = ({ pedirSaida }: PropsDaTela) => (
  <>
    <CabecalhoDaTela titulo="Mais" />
    <ListaDeTelas telas={foraDaBarra(useMenuDoPortal())} />
    <GrupoDeLinhas>
      <LinhaDaLista icone={<LogOut />} titulo="Sair do portal" seta={false} aoClicar={pedirSaida} />
    </GrupoDeLinhas>
  </>
)
