/*
 * Shows the company's logo and name above the name of the signed-in person, taking each from its
 * own hook.
 */
import { useAuth } from '@/sessao/contexto'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { useTemaDoCampo } from './tema/useTemaDoCampo'

/** No alto do início: a empresa, e quem está com o celular. */
export function MarcaDoCampo() {
  const { profile } = useAuth()
  const { modelo } = useTemaDoCampo()
  // The name stays blank until carregado is true. The logo needs both the model's permission and
  // an image, so a company without one gets no empty frame.
  const { nomeExibicao, logoDataUrl, carregado } = useIdentidadeVisual()
  return (
    <div className="flex min-w-0 flex-1 items-center gap-2 px-1">
      {modelo.mostrarLogo && logoDataUrl && (
        <img src={logoDataUrl} alt="" className="h-8 max-w-20 shrink-0 object-contain" />
      )}
      <div className="min-w-0 leading-tight">
        <p className="truncate font-semibold text-slate-900">{carregado && nomeExibicao}</p>
        <p className="truncate text-xs text-slate-600">{profile?.nome}</p>
      </div>
    </div>
  )
}
