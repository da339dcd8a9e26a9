/*
 * Draws an item's square thumbnail, with its first photo if it has one and an icon chosen by
 * category otherwise. When the image fails to load, its address goes into state and the next
 * render takes the icon path.
 */
import {
  Drill,
  HardHat,
  type LucideIcon,
  MonitorSmartphone,
  Package,
  Paperclip,
  Shirt,
  SprayCan,
  Trash2,
  Wrench,
} from 'lucide-react'
import { useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import type { CategoriaDoAlmox, ItemDoAlmoxarifado } from '../tiposDoMaterial'

const ICONES: Readonly<Record<CategoriaDoAlmox, LucideIcon>> = {
  uniforme: Shirt,
  epi: HardHat,
  limpeza: SprayCan,
  descartavel: Trash2,
  escritorio: Paperclip,
  equipamento: Drill,
  ferramenta: Wrench,
  informatica: MonitorSmartphone,
  outros: Package,
}

export function IconeDaCategoria({ categoria, lado }: { categoria: unknown; lado: number }) {
  // An inherited name such as "toString" or a missing category is not an own key of the table, so
  // both end at "outros".
  const Icone = Object.hasOwn(ICONES, String(categoria)) ? ICONES[categoria as CategoriaDoAlmox] : ICONES.outros
  return <Icone aria-hidden size={lado} />
}

interface Props {
  item: Pick<ItemDoAlmoxarifado, 'fotos' | 'categoria'> | null | undefined
  /** O lado, em pixels. */
  tamanho?: number
  className?: string
}

/**
 * Floor for small thumbnails: a side of 40 gives an icon of 18, but 24 would give 11 and is raised
 * to 14.
 */
const MENOR_ICONE = 14

/** A foto do item; sem ela, o desenho da categoria. */
export function MiniaturaDoItem({ item, tamanho = 40, className }: Props) {
  const foto = item?.fotos?.[0]
  // Keeps the failed address instead of a flag, so a different photo still gets its own attempt.
  const [falhou, setFalhou] = useState('')
  const lado = { width: tamanho, height: tamanho }
  const moldura = juntarClasses('shrink-0 rounded-md border border-slate-200 bg-slate-50', className)
  if (foto && foto !== falhou)
    return (
      <img
        src={foto}
        alt=""
        loading="lazy"
        style={lado}
        onError={() => setFalhou(foto)}
        className={juntarClasses(moldura, 'object-cover')}
      />
    )
  return (
    <span style={lado} className={juntarClasses(moldura, 'inline-flex items-center justify-center text-slate-500')}>
      <IconeDaCategoria categoria={item?.categoria} lado={Math.max(MENOR_ICONE, Math.round(tamanho * 0.45))} />
    </span>
  )
}
