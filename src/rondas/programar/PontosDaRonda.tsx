/*
 * Edits the list of points of a patrol: the map adds and moves them, and a card per point changes
 * its name, radius, confirmation and order. The list belongs to the parent, so every edit builds a
 * new array and sends it through aoMudar. Adding, removing and reordering go through helpers that
 * renumber the points, while changes to a single point are merged by id. The tag field has the one
 * piece of local state, whether the phone is currently reading.
 */
import { lerEtiquetas } from '@nuvem/cliente/aparelho'
import { ArrowDown, ArrowUp } from 'lucide-react'
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import type { Posicao } from '@/data/mapa/posicao'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover, CartaoDeLinha, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import type { PontoDeRonda } from '../tipos'
import { comOPonto, comOutroLugar, RAIO_PADRAO_M, semOPonto } from './formularioDaRonda'
import { MapaDePontos } from './MapaDePontos'

/**
 * The keys are the values stored in the point's confirmacao; the texts are what the user chooses
 * from. A point without a stored value is shown as gps.
 */
const CONFIRMACOES = { gps: 'Pela posição (GPS)', qr: 'Lendo o QR impresso', nfc: 'Encostando na etiqueta NFC' }

interface PropsDaEtiqueta {
  valor: string
  aoMudar: (identificador: string) => void
}

/** A etiqueta que já está pregada: escreve-se o número, ou encosta-se o celular nela. */
function CampoDaEtiqueta({ valor, aoMudar }: PropsDaEtiqueta) {
  const notify = useToast()
  // Switches the reading on and off: the button only flips this flag, and the effect below starts
  // or stops the reader in response.
  const [lendo, setLendo] = useState(false)
  // The first tag read fills the field and ends the reading, so a second tag cannot overwrite it
  // by accident. As an effect event it uses the current aoMudar without restarting the reader when
  // the parent renders again.
  const aoLer = useEffectEvent((identificador: string) => {
    aoMudar(identificador)
    setLendo(false)
  })
  // A failure also leaves reading mode, so the button offers to try again.
  const aoFalhar = useEffectEvent((frase: string) => {
    notify(frase, 'error')
    setLendo(false)
  })
  // What lerEtiquetas returns is handed to React as the cleanup, which runs when lendo turns false
  // or the field leaves the screen. Dropping the return would leave the reader running.
  useEffect(() => {
    if (lendo)
      return lerEtiquetas(
        ({ identificador }) => aoLer(identificador),
        ({ message }) => aoFalhar(message),
      )
  }, [lendo])
  return (
    <div className="flex flex-col items-start gap-1">
      <CampoForm
        label="Número da etiqueta"
        hint={lendo ? 'Encoste o celular na etiqueta.' : 'Sem ela, o ponto se confirma pelo QR e por uma foto.'}
        className="w-full"
      >
        <CampoTexto value={valor} aoMudar={aoMudar} maxLength={60} />
      </CampoForm>
      <Botao variante="fantasma" onClick={() => setLendo(!lendo)}>
        {lendo ? 'Parar de ler' : 'Ler com este celular'}
      </Botao>
    </div>
  )
}

interface Props {
  pontos: PontoDeRonda[]
  /** Num ponto base ninguém passa e confirma: basta estar lá. */
  ehBase: boolean
  /**
   * Used to position the map while there are no points.
   */
  posto: Posicao | null | undefined
  erro: ReactNode
  /**
   * Receives the complete new list, not just the point that changed.
   */
  aoMudar: (pontos: PontoDeRonda[]) => void
}

export function PontosDaRonda({ pontos, ehBase, posto, erro, aoMudar }: Props) {
  // Merges the change into the point with this id and leaves the others as the same objects. It
  // also serves as the map's aoMover, because a position is just a partial point with lat and lng.
  const mudar = (id: string, mudanca: Partial<PontoDeRonda>) =>
    aoMudar(pontos.map(ponto => (ponto.id === id ? { ...ponto, ...mudanca } : ponto)))
  // Keys are point ids, so a card keeps its state when it is moved up or down. An emptied or
  // unreadable radius is stored as 0 and shown as blank, which lets the user clear the field
  // before typing; leaving it blank restores RAIO_PADRAO_M. Typing 12.6 stores 13, and -4 stores
  // 0. An emptied tag number is saved as null. For base points the confirmation, tag and photo
  // controls are hidden, but values already on the point are not cleared.
  return (
    <>
      <GrupoForm
        label={ehBase ? 'Pontos base' : 'Checkpoints'}
        required
        error={erro}
        hint="Clique no mapa para marcar um ponto; arraste o número para mudá-lo de lugar."
      >
        <MapaDePontos
          pontos={pontos}
          posto={posto}
          aoMarcar={onde => aoMudar(comOPonto(pontos, onde))}
          aoMover={mudar}
        />
      </GrupoForm>
      {pontos.length > 0 && (
        <ol className="flex flex-col gap-3">
          {pontos.map((ponto, i) => (
            <li key={ponto.id}>
              <CartaoDeLinha
                titulo={`${ponto.ordem}. ${ponto.nome}`}
                acoes={
                  <>
                    <BotaoIcone
                      title={`Subir ${ponto.nome}`}
                      disabled={i === 0}
                      onClick={() => aoMudar(comOutroLugar(pontos, i, i - 1))}
                    >
                      <ArrowUp aria-hidden size={16} />
                    </BotaoIcone>
                    <BotaoIcone
                      title={`Descer ${ponto.nome}`}
                      disabled={i === pontos.length - 1}
                      onClick={() => aoMudar(comOutroLugar(pontos, i, i + 1))}
                    >
                      <ArrowDown aria-hidden size={16} />
                    </BotaoIcone>
                    <BotaoRemover
                      aria-label={`Remover ${ponto.nome}`}
                      onClick={() => aoMudar(semOPonto(pontos, ponto.id))}
                    />
                  </>
                }
              >
                <GradeDoFormulario>
                  <CampoForm label="Nome do ponto">
                    <CampoTexto maxLength={80} value={ponto.nome} aoMudar={nome => mudar(ponto.id, { nome })} />
                  </CampoForm>
                  <CampoForm label="Raio (metros)">
                    <CampoTexto
                      type="number"
                      min={1}
                      value={ponto.raioM || ''}
                      onChange={({ target }) =>
                        mudar(ponto.id, { raioM: Math.max(0, Math.round(target.valueAsNumber) || 0) })
                      }
                      onBlur={() => ponto.raioM || mudar(ponto.id, { raioM: RAIO_PADRAO_M })}
                    />
                  </CampoForm>
                  {!ehBase && (
                    <CampoForm label="Como se confirma">
                      <Selecao
                        value={ponto.confirmacao ?? 'gps'}
                        opcoes={CONFIRMACOES}
                        aoEscolher={confirmacao => mudar(ponto.id, { confirmacao })}
                      />
                    </CampoForm>
                  )}
                  {!ehBase && ponto.confirmacao === 'nfc' && (
                    <CampoDaEtiqueta valor={ponto.nfc ?? ''} aoMudar={nfc => mudar(ponto.id, { nfc: nfc || null })} />
                  )}
                </GradeDoFormulario>
                {!ehBase && (
                  <LinhaDeMarcar
                    checked={!!ponto.fotoObrigatoria}
                    aoMudar={fotoObrigatoria => mudar(ponto.id, { fotoObrigatoria })}
                  >
                    Foto obrigatória neste ponto
                  </LinhaDeMarcar>
                )}
              </CartaoDeLinha>
            </li>
          ))}
        </ol>
      )}
    </>
  )
}
