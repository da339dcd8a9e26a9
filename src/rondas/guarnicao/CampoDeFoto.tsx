import { BotaoDeFoto } from '@/data/fotos/BotaoDeFoto'
import { FotoGuardada } from '@/data/fotos/FotoGuardada'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'

interface Props {
  nome: string
  erro?: string | false | null
  /** Vazio enquanto não há foto. */
  caminho: string
  /** A que se tirou agora, e ainda não está guardada. */
  imagem?: string
  opcional?: boolean
  aoTirar: (arquivo: File) => void
}

/** Uma foto que se pede, e a que já se tirou. */
export function CampoDeFoto({ nome, erro, caminho, imagem, opcional, aoTirar }: Props) {
  return (
    <GrupoForm label={nome} required={!opcional} error={erro}>
      <div className="flex items-center gap-3">
        {imagem && <img src={imagem} alt={nome} className="size-20 shrink-0 rounded-md object-cover" />}
        {!imagem && caminho && <FotoGuardada caminho={caminho} alt={nome} className="size-20 shrink-0" />}
        <BotaoDeFoto className="min-h-12 flex-1" aoEscolher={aoTirar}>
          {caminho ? 'Tirar de novo' : 'Tirar foto'}
        </BotaoDeFoto>
      </div>
    </GrupoForm>
  )
}
