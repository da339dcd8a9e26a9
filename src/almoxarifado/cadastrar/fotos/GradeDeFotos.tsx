/*
 * Shows an ordered set of photos with buttons to crop, promote to cover and remove, and takes in
 * new ones from the camera or from files. The list belongs to the parent: changes go out through
 * mudar as a function over the current list and come back as fotos. Both file inputs feed receber,
 * which has the parent prepare the files, appends what opened and keeps the warning here. The
 * cover is not stored apart, it is just position 0.
 */
import { Camera, Crop, ImagePlus, Star, Trash2 } from 'lucide-react'
import { useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'

interface Props<F> {
  fotos: readonly F[]
  /**
   * Takes a function and not a finished list, so a photo removed or reordered while others are
   * being prepared is not undone by a stale copy.
   */
  mudar: (como: (fotos: readonly F[]) => readonly F[]) => void
  /** As que abriram, e o que dizer das outras. */
  preparar: (arquivos: readonly File[]) => Promise<{ novas: readonly F[]; aviso: string }>
  /** Quem salva espera: a foto que ainda não abriu ficaria de fora. */
  preparando: boolean
  aoPreparar: (preparando: boolean) => void
  aoRemover?: (foto: F) => void
  /**
   * Without it the crop button is not drawn.
   */
  aoRecortar?: (foto: F) => void
  /**
   * Takes away the two add buttons only; crop, cover and remove go on working.
   */
  semVagas?: boolean
  disabled?: boolean
}

/** As fotos de um cadastro, na ordem; a primeira é a capa. */
export function GradeDeFotos<F extends { url: string }>({
  fotos,
  mudar,
  preparar,
  preparando,
  aoPreparar,
  aoRemover,
  aoRecortar,
  semVagas,
  disabled,
}: Props<F>) {
  const camera = useRef<HTMLInputElement>(null)
  const arquivos = useRef<HTMLInputElement>(null)
  const [aviso, setAviso] = useState('')

  // Shared by both inputs: a camera shot and a multiple choice arrive alike as a list of files. If
  // preparar rejects, the list and the warning stay as they were.
  async function receber(escolhidos: readonly File[]) {
    aoPreparar(true)
    try {
      const { novas, aviso } = await preparar(escolhidos)
      // Uses atuais and not the fotos prop, which dates from an earlier render and may have aged
      // during the await.
      mudar(atuais => [...atuais, ...novas])
      // Set on each batch, so the warning of the one before does not linger.
      setAviso(aviso)
    } finally {
      // Runs on failure too; otherwise the add buttons would stay disabled and whoever saves would
      // go on waiting.
      aoPreparar(false)
    }
  }

  return (
    <div className="flex flex-col gap-3">
      {fotos.length > 0 && (
        <ul className="flex flex-wrap gap-3">
          {fotos.map((foto, i) => (
            <li key={foto.url} className="flex flex-col items-center gap-1">
              <span className="relative">
                <img
                  src={foto.url}
                  alt={`Foto ${i + 1}`}
                  className="size-24 rounded-md border border-slate-200 object-cover"
                />
                {i === 0 && (
                  <span className="absolute bottom-1 left-1 rounded bg-slate-900/75 px-1.5 text-xs text-white">
                    Capa
                  </span>
                )}
              </span>
              <span className="flex items-center">
                {aoRecortar && (
                  <BotaoIcone title={`Recortar a foto ${i + 1}`} disabled={disabled} onClick={() => aoRecortar(foto)}>
                    <Crop aria-hidden size={16} />
                  </BotaoIcone>
                )}
                {i > 0 && (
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
                  onClick={() => {
                    // Compares by object identity, so the parent has to keep the same object for a
                    // photo; a copy would not be found and nothing would be removed.
                    mudar(atuais => atuais.filter(outra => outra !== foto))
                    aoRemover?.(foto)
                  }}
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
        aria-label="Tirar foto"
        aoEscolher={receber}
      />
      <SeletorDeArquivo ref={arquivos} accept="image/*" multiple aria-label="Escolher fotos" aoEscolher={receber} />
      {!semVagas && (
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
      )}
      {aviso && (
        <p role="alert" className="text-sm text-amber-800">
          {aviso}
        </p>
      )}
    </div>
  )
}
