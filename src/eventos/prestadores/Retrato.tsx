/*
 * Draws a round photo of the given size, or the Avatar made from the name when the url is null,
 * undefined or empty.
 */
import { Avatar } from '@/data/ui/pagina/Avatar'

interface Props {
  nome: string
  url: string | null | undefined
  tamanho: number
}

export function Retrato({ nome, url, tamanho }: Props) {
  if (!url) return <Avatar nome={nome} tamanho={tamanho} />
  return (
    <img
      src={url}
      alt=""
      loading="lazy"
      width={tamanho}
      height={tamanho}
      className="shrink-0 rounded-full bg-slate-100 object-cover"
      style={{ width: tamanho, height: tamanho }}
    />
  )
}
