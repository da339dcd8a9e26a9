/*
 * Turns a list of menu entries into tappable rows, in the order received; each one navigates to
 * its entry's id through the portal context.
 */
import { GrupoDeLinhas } from './blocos/kit'
import { LinhaDaLista } from './blocos/listas'
import { usePortal } from './contexto'
import type { TelaDoMenu } from './menu'

export function ListaDeTelas({ telas }: { telas: readonly TelaDoMenu[] }) {
  const { ir } = usePortal()
  return (
    <GrupoDeLinhas rotulo="Telas">
      {telas.map(({ id, nome, icone: Icone }) => (
        <LinhaDaLista key={id} icone={<Icone />} titulo={nome} aoClicar={() => ir(id)} />
      ))}
    </GrupoDeLinhas>
  )
}
