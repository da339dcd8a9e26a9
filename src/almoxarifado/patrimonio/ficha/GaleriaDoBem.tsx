/*
 * Shows the photos of an item, with one large picture, thumbnails, and buttons to add, remove or
 * choose the cover. The large picture is derived on each render from the attachments, the cover id
 * and the thumbnail last clicked, so it follows the list without being synchronised. New files go
 * through preparation, with a crop window when there is a single one, and then to aoAnexar.
 * Uploads, cover changes and removals all run through fazer, which shares one busy flag and one
 * error message among them.
 */
import { ImagePlus } from 'lucide-react'
import { useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { juntarClasses } from '@/data/texto/basico'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { type FotoPreparada, prepararFoto, prepararFotoPadrao } from '../../cadastrar/fotos/prepararFoto'
import { RecorteDaFoto } from '../../cadastrar/fotos/RecorteDaFoto'
import { CORTE_INTEIRO } from '../../cadastrar/fotos/recorte'
import type { AnexoDoBem, Ativo } from '../../tipos'

interface Props extends Pick<Ativo, 'capaAnexoId' | 'capaUrl'> {
  anexos: readonly AnexoDoBem[]
  carregando: boolean
  podeRemover: boolean
  /** Ausentes, só se veem as fotos. */
  aoAnexar?: (foto: FotoPreparada) => Promise<unknown>
  /**
   * Must reject on failure, since the rejection is what puts the message on screen.
   */
  aoRemover: (anexo: AnexoDoBem) => Promise<unknown>
  aoEscolherCapa?: (anexo: AnexoDoBem) => Promise<unknown>
}

/**
 * The crop starts from the full frame with square proportions, the same shape as the large picture
 * and the thumbnails.
 */
const CORTE_INICIAL = { ...CORTE_INTEIRO, proporcao: 'quadrada' } as const

/**
 * An attachment without a contentType is accepted on its tipo alone; one that has it must also be
 * an image.
 */
const ehFoto = ({ tipo, contentType }: AnexoDoBem): boolean =>
  tipo === 'foto' && (!contentType || contentType.startsWith('image/'))

export function GaleriaDoBem({
  anexos,
  capaAnexoId,
  capaUrl,
  carregando,
  podeRemover,
  aoAnexar,
  aoRemover,
  aoEscolherCapa,
}: Props) {
  const seletor = useRef<HTMLInputElement>(null)
  // Holds an id rather than the attachment, so a reloaded list supplies the fresh object for it.
  const [escolhida, setEscolhida] = useState('')
  const [ocupado, setOcupado] = useState(false)
  const [erro, setErro] = useState('')
  const [ampliada, setAmpliada] = useState<AnexoDoBem | null>(null)
  const [recortando, setRecortando] = useState<File | null>(null)

  const fotos = anexos.filter(ehFoto)
  const capa = fotos.find(({ id }) => id === capaAnexoId)
  // If the chosen photo leaves the list, for instance after being removed, the find fails and the
  // view falls back to the cover.
  const atual = fotos.find(({ id }) => id === escolhida) ?? capa
  // While the attachments load there may be no photo to show yet, so the item's stored capaUrl
  // fills the frame. Once loading ends that address is no longer used, and a cover that is gone
  // does not linger.
  const mostrada = atual?.url ?? (carregando ? capaUrl : '')

  // Catches whatever the work throws, so callers may drop the promise with void. An earlier error
  // is cleared at the start, and the finally frees the buttons after success and failure alike.
  async function fazer(trabalho: () => Promise<unknown>, prefixo: string) {
    setOcupado(true)
    setErro('')
    try {
      await trabalho()
    } catch (falha) {
      setErro(`${prefixo}: ${(falha instanceof Error && falha.message) || 'falha'}`)
    } finally {
      setOcupado(false)
    }
  }
  async function anexar(foto: FotoPreparada) {
    try {
      await aoAnexar?.(foto)
    } finally {
      // The prepared photo carries an object URL that holds memory until revoked. Doing it in
      // finally covers failed uploads too, and it waits for aoAnexar to finish with the photo.
      URL.revokeObjectURL(foto.url)
    }
  }
  const enviar = (trabalho: () => Promise<unknown>) => fazer(trabalho, 'Não consegui enviar a foto')

  function receber(arquivos: readonly File[]) {
    const [uma, outra] = arquivos
    // One file opens the crop window. Two or more skip it and are prepared in the standard way,
    // one after another; an empty choice just runs the loop zero times.
    if (uma && !outra) return setRecortando(uma)
    void enviar(async () => {
      // A primeira que falha para as outras; as que já subiram ficam.
      for (const arquivo of arquivos) await anexar(await prepararFotoPadrao(arquivo))
    })
  }

  return (
    <div className="flex flex-col gap-2">
      <button
        type="button"
        disabled={!atual}
        aria-label={atual ? `Ampliar ${atual.nome}` : undefined}
        onClick={() => atual && setAmpliada(atual)}
        className="grid aspect-square w-full place-items-center overflow-hidden rounded-lg border border-slate-200 bg-slate-50 text-sm text-slate-600"
      >
        {mostrada ? (
          <img src={mostrada} alt={atual?.nome ?? 'Capa do bem'} className="size-full object-cover" />
        ) : carregando ? (
          'Carregando…'
        ) : (
          'Sem foto'
        )}
      </button>
      {fotos.length > 1 && (
        <div className="flex flex-wrap gap-1.5">
          {fotos.map((foto, i) => (
            <button
              key={foto.id}
              type="button"
              aria-label={`Foto ${i + 1}`}
              aria-pressed={foto === atual}
              onClick={() => setEscolhida(foto.id)}
              className={juntarClasses(
                'size-11 overflow-hidden rounded-md border',
                foto === atual ? 'border-marca-600 ring-1 ring-marca-600' : 'border-slate-200',
              )}
            >
              <img src={foto.miniaturaUrl || foto.url} alt="" loading="lazy" className="size-full object-cover" />
            </button>
          ))}
        </div>
      )}
      <div className="flex flex-wrap gap-2">
        {aoAnexar && (
          <>
            <SeletorDeArquivo
              ref={seletor}
              accept="image/*"
              multiple
              aria-label="Acrescentar foto"
              aoEscolher={receber}
            />
            <Botao
              variante="escritorio"
              icone={<ImagePlus aria-hidden size={14} />}
              disabled={ocupado}
              onClick={() => seletor.current?.click()}
            >
              {ocupado ? 'Enviando…' : 'Foto'}
            </Botao>
          </>
        )}
        {aoEscolherCapa && atual && atual !== capa && (
          <Botao
            variante="escritorio"
            disabled={ocupado}
            onClick={() => fazer(() => aoEscolherCapa(atual), 'Não consegui trocar a capa')}
          >
            Usar como capa
          </Botao>
        )}
        {podeRemover && atual && (
          <Botao
            variante="escritorio"
            disabled={ocupado}
            onClick={() => fazer(() => aoRemover(atual), 'Não consegui remover a foto')}
          >
            Remover esta foto
          </Botao>
        )}
      </div>
      {erro && (
        <p role="alert" className="text-sm text-red-700">
          {erro}
        </p>
      )}
      {ampliada && (
        <Janela open size="lg" title={ampliada.nome} alterada={false} aoFechar={() => setAmpliada(null)}>
          <img src={ampliada.url} alt={ampliada.nome} className="mx-auto max-h-[75vh] object-contain" />
        </Janela>
      )}
      {recortando && (
        <RecorteDaFoto
          foto={recortando}
          corteInicial={CORTE_INICIAL}
          aoFechar={() => setRecortando(null)}
          aoPronto={corte => {
            // Closing the window first does not lose the file: this callback still holds the
            // recortando of the render that created it, so the line below uses the right one.
            setRecortando(null)
            void enviar(async () => anexar(await prepararFoto(recortando, corte)))
          }}
        />
      )}
    </div>
  )
}
