/*
 * Shows an order's photos grouped by moment and, for those who may change the order, offers one
 * attach button per moment. The buttons share a single file picker: the click records the moment,
 * and the chosen files are then sent to `anexarFotos` with it. While a save is running the buttons
 * are disabled.
 */
import { Camera } from 'lucide-react'
import { useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { dataHoraBr } from '@/data/calendario/textos'
import { FotoGuardada, useEnderecoDaFoto } from '@/data/fotos/FotoGuardada'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import type { AutorDaOrdem } from '../gravarOrdem'
import type { EvidenciaDaOrdem, OrdemServico } from '../ordemDeServico'
import { anexarFotos } from './arquivosDaOrdem'
import { MOMENTOS_DA_FOTO } from './etapas'

type Momento = keyof typeof MOMENTOS_DA_FOTO
/**
 * The key order of `MOMENTOS_DA_FOTO` decides the order of both the groups and the buttons.
 */
const MOMENTOS = Object.keys(MOMENTOS_DA_FOTO) as Momento[]

function Foto({ foto: { url, momento, por, em } }: { foto: EvidenciaDaOrdem }) {
  const endereco = useEnderecoDaFoto(url)
  // Empty parts are dropped before joining, so a photo without an author shows just its date, with
  // no loose comma.
  const titulo = [por, dataHoraBr(em)].filter(Boolean).join(', ')
  const imagem = (
    <FotoGuardada
      caminho={url}
      alt={`Foto de ${MOMENTOS_DA_FOTO[momento as Momento] ?? momento}`}
      className="size-28"
    />
  )
  // Until there is an address to open, the picture appears without a link.
  if (!endereco) return imagem
  return (
    <a href={endereco} target="_blank" rel="noreferrer" title={titulo}>
      {imagem}
    </a>
  )
}

interface Props {
  ordem: OrdemServico
  /** Nulo para quem não mexe na ordem. */
  autor: AutorDaOrdem | null
}

export function FotosDaOrdem({ ordem, autor }: Props) {
  const { evidencias, exigeFotos } = ordem
  const seletor = useRef<HTMLInputElement>(null)
  const [momento, setMomento] = useState<Momento>('antes')
  const { gravar, gravando } = useGravacao()
  // Someone who can't change the order sees no card when there are no photos. Whoever can change
  // it still gets the card, because the attach buttons live there.
  if (!autor && !evidencias.length) return null
  const grupos = MOMENTOS.map(um => ({ momento: um, fotos: evidencias.filter(foto => foto.momento === um) }))

  return (
    <Cartao>
      <CartaoTitulo>Fotos</CartaoTitulo>
      {grupos.map(
        ({ momento, fotos }) =>
          fotos.length > 0 && (
            <div key={momento} className="mb-3">
              <h4 className="mb-1 text-xs font-medium text-slate-600">{MOMENTOS_DA_FOTO[momento]}</h4>
              <div className="flex flex-wrap gap-2">
                {fotos.map(foto => (
                  <Foto key={foto.id} foto={foto} />
                ))}
              </div>
            </div>
          ),
      )}
      {!evidencias.length && (
        <p className="mb-3 text-sm text-slate-600">
          {exigeFotos ? 'Esta ordem pede ao menos uma foto de depois.' : 'Nenhuma foto.'}
        </p>
      )}
      {autor && (
        <div className="flex flex-wrap gap-2">
          <SeletorDeArquivo
            ref={seletor}
            accept="image/*"
            multiple
            aria-label="Fotos da ordem"
            aoEscolher={arquivos => void gravar(() => anexarFotos(ordem, momento, arquivos, autor), 'anexar as fotos')}
          />
          {MOMENTOS.map(um => (
            <Botao
              key={um}
              variante="secundario"
              icone={<Camera aria-hidden size={16} />}
              disabled={gravando}
              onClick={() => {
                // The moment is set before the picker opens. Files are chosen later, after React
                // has rendered again, so `aoEscolher` already holds the new moment. The picker
                // must open within the click itself, since browsers may block it outside a user
                // action.
                setMomento(um)
                seletor.current?.click()
              }}
            >
              Anexar foto de {MOMENTOS_DA_FOTO[um].toLowerCase()}
            </Botao>
          ))}
        </div>
      )}
    </Cartao>
  )
}
