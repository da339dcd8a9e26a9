import { useEffect, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { enderecoDaFoto } from './enderecos'

/** Indefinido enquanto procura; nulo quando o arquivo ainda está a caminho, noutro aparelho. */
export function useEnderecoDaFoto(caminho: string): string | null | undefined {
  const [achado, setAchado] = useState<{ caminho: string; endereco: string | null }>()
  useEffect(() => {
    let saiu = false
    void enderecoDaFoto(caminho).then(endereco => saiu || setAchado({ caminho, endereco }))
    return () => {
      saiu = true
    }
  }, [caminho])
  return achado?.caminho === caminho ? achado.endereco : undefined
}

interface Props {
  caminho: string
  alt: string
  className?: string
}

/** Uma foto pelo caminho com que o registro a cita, deste aparelho ou do servidor. */
export function FotoGuardada({ caminho, alt, className }: Props) {
  const endereco = useEnderecoDaFoto(caminho)
  const caixa = juntarClasses('rounded-md bg-slate-100 object-cover', className)
  if (endereco) return <img src={endereco} alt={alt} loading="lazy" className={caixa} />
  return (
    <span className={juntarClasses(caixa, 'grid place-items-center p-1 text-center text-xs text-slate-600')}>
      {endereco === null && 'a foto ainda está chegando'}
    </span>
  )
}

/** Um vídeo guardado do mesmo modo. */
export function VideoGuardado({ caminho, alt, className }: Props) {
  const endereco = useEnderecoDaFoto(caminho)
  if (!endereco)
    return <span className="text-xs text-slate-600">{endereco === null && 'o vídeo ainda está chegando'}</span>
  return (
    // biome-ignore lint/a11y/useMediaCaption: gravado na hora, na rua, não tem legenda.
    <video
      src={endereco}
      aria-label={alt}
      controls
      playsInline
      preload="metadata"
      className={juntarClasses('rounded-md bg-slate-950', className)}
    />
  )
}
