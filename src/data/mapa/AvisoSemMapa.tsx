/*
 * Lays an error message over its positioned container and passes aoTentar on for retrying.
 */
import { ErroComTentar } from '../ui/formulario/ErroComTentar'

export const AvisoSemMapa = ({ aoTentar }: { aoTentar: () => void }) => (
  <div className="absolute inset-0 z-10 grid place-items-center p-4">
    <ErroComTentar mensagem="Não consegui abrir o mapa. Verifique a internet." aoTentar={aoTentar} />
  </div>
)
