import { Camera, ImagePlus, Star, Trash2 } from 'lucide-react'
import { useRef, useState } from 'react'
import { reduzirImagem } from '@/data/aparelho/fotos'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { FOTOS_POR_ITEM } from './formularioDoItem'
import type { FotoDoItem } from './salvarItem'

const LADO_DA_FOTO = 1600

/** As que couberem, reduzidas; uma que não abre para as seguintes, e as de antes dela ficam. */
async function prepararFotos(
  arquivos: readonly File[],
  vagas: number,
): Promise<{ novas: FotoDoItem[]; aviso: string }> {
  if (vagas <= 0) return { novas: [], aviso: `Até ${FOTOS_POR_ITEM} fotos por item. Remova uma para pôr outra.` }
  const novas: FotoDoItem[] = []
  try {
    for (const arquivo of arquivos.slice(0, vagas)) {
      const { blob } = await reduzirImagem(arquivo, LADO_DA_FOTO)
      novas.push({ url: URL.createObjectURL(blob), imagem: blob })
    }
  } catch (erro) {
    return { novas, aviso: (erro instanceof Error && erro.message) || 'Não consegui preparar a foto.' }
  }
  const sobraram = arquivos.length > vagas
  return {
    novas,
    aviso: sobraram ? `Só cabiam mais ${vagas} — as outras ficaram de fora (até ${FOTOS_POR_ITEM} por item).` : '',
  }
}

interface Props {
  fotos: readonly FotoDoItem[]
  mudar: (como: (fotos: readonly FotoDoItem[]) => readonly FotoDoItem[]) => void
  disabled?: boolean
}

export function FotosDoItem({ fotos, mudar, disabled }: Props) {
  const camera = useRef<HTMLInputElement>(null)
  const arquivos = useRef<HTMLInputElement>(null)
  const [preparando, setPreparando] = useState(false)
  const [aviso, setAviso] = useState('')

  async function receber(escolhidos: readonly File[]) {
    setPreparando(true)
    const { novas, aviso } = await prepararFotos(escolhidos, FOTOS_POR_ITEM - fotos.length)
    mudar(atuais => [...atuais, ...novas].slice(0, FOTOS_POR_ITEM))
    setAviso(aviso)
    setPreparando(false)
  }

  return (
    <div className="flex flex-col gap-3">
      {fotos.length > 0 && (
        <ul className="flex flex-wrap gap-3">
          {fotos.map((foto, i) => (
            <li key={foto.url} className="flex flex-col items-center gap-1">
              <img
                src={foto.url}
                alt={`Foto ${i + 1}`}
                className="size-24 rounded-md border border-slate-200 object-cover"
              />
              <span className="flex items-center">
                {i === 0 ? (
                  <span className="px-2 text-xs text-slate-600">Capa</span>
                ) : (
                  <BotaoIcone
                    title={`Usar a foto ${i + 1} como capa`}
                    disabled={disabled}
                    onClick={() => mudar(atuais => [foto, ...atuais.filter(outra => outra !== foto)])}
                  >
                    <Star aria-hidden size={16} />
                  </BotaoIcone>
                )}
                <BotaoIcone
                  title={`Remover a foto ${i + 1}`}
                  disabled={disabled}
                  onClick={() => mudar(atuais => atuais.filter(outra => outra !== foto))}
                >
                  <Trash2 aria-hidden size={16} />
                </BotaoIcone>
              </span>
            </li>
          ))}
        </ul>
      )}
      <SeletorDeArquivo
        ref={camera}
        accept="image/*"
        capture="environment"
        aria-label="Tirar foto do item"
        aoEscolher={receber}
      />
      <SeletorDeArquivo
        ref={arquivos}
        accept="image/*"
        multiple
        aria-label="Escolher fotos do item"
        aoEscolher={receber}
      />
      <div className="flex flex-wrap gap-2">
        <Botao
          variante="secundario"
          icone={<Camera aria-hidden size={16} />}
          disabled={disabled || preparando}
          onClick={() => camera.current?.click()}
        >
          Tirar foto
        </Botao>
        <Botao
          variante="secundario"
          icone={<ImagePlus aria-hidden size={16} />}
          disabled={disabled || preparando}
          onClick={() => arquivos.current?.click()}
        >
          {preparando ? 'Preparando…' : 'Escolher fotos'}
        </Botao>
      </div>
      {aviso && (
        <p role="alert" className="text-sm text-amber-800">
          {aviso}
        </p>
      )}
    </div>
  )
}
