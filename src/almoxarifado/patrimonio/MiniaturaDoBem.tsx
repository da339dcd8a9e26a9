import { Package } from 'lucide-react'
import { useState } from 'react'

/** A capa do bem; sem ela, ou se não abrir, um desenho neutro. */
export function MiniaturaDoBem({ url }: { url: string | undefined }) {
  const [falhou, setFalhou] = useState('')
  const moldura = 'size-10 shrink-0 rounded-md border border-slate-200 bg-slate-50'
  if (url && url !== falhou)
    return <img src={url} alt="" loading="lazy" onError={() => setFalhou(url)} className={`${moldura} object-cover`} />
  return (
    <span className={`${moldura} inline-flex items-center justify-center text-slate-500`}>
      <Package aria-hidden size={18} />
    </span>
  )
}
