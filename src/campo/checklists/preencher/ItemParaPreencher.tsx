/*
 * Shows one checklist item to be filled in: its answer control, its photos and videos, an optional
 * note and the button that opens the camera. Everything recorded lives in the preenchimento
 * object, and changes go back through its functions under the item's id; the local state just says
 * whether the camera and the note box are open. The result is worked out again on each render from
 * the current answer, and it decides whether a photo is asked for and whether the note box appears
 * by itself.
 */
import { Camera } from 'lucide-react'
import { useState } from 'react'
import { Selo } from '@/data/ui/avisos/Selo'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { CameraDeCampo } from '../camera/CameraDeCampo'
import { fotoExigida, type ItemDoChecklist, resultadoDoItem } from '../checklistMotor'
import { MAXIMO_DE_FOTOS_POR_ITEM, MAXIMO_DE_VIDEOS_POR_ITEM } from '../limites'
import { ControleDaResposta } from './ControleDaResposta'
import { ProvasDoItem } from './ProvasDoItem'
import type { Preenchimento } from './usePreenchimento'

interface Props {
  item: ItemDoChecklist
  local: string
  /**
   * Anything falsy means there is no error to show.
   */
  erro?: string | false | null
  preenchimento: Preenchimento
}

export function ItemParaPreencher({ item, local, erro, preenchimento }: Props) {
  const { rascunho, responder, juntarFotos, juntarVideo, trocarPelaRiscada, tirarArquivo } = preenchimento
  const { obterGeo, atualizarPosicao } = preenchimento
  const [camera, setCamera] = useState(false)
  // Keeps the note box open after the person asks for it, even while the note is empty. A failed
  // item or an existing note opens the box without it.
  const [querNota, setQuerNota] = useState(false)
  // An item not answered yet has no entry in the draft, so it is treated as an empty answer.
  const resposta = rascunho.respostas[item.id] ?? {}
  const { fotos = [], videos = [], obs = '' } = resposta
  const resultado = resultadoDoItem(item, resposta)
  // Depends on the result, so it can change as the answer does: an item that wants a photo on
  // failure starts asking when it is marked as a problem, and stops once one photo is attached. A
  // video does not meet the request.
  const pedeFoto = fotoExigida(item, resultado) && !fotos.length
  const falhou = resultado === 'nao-conforme'
  // The room left for photos, handed to the camera as its limit. At zero the button still works
  // while there is room for a video, and it is disabled when both are full.
  const cabem = MAXIMO_DE_FOTOS_POR_ITEM - fotos.length

  return (
    <div className="cartao">
      <GrupoForm
        error={erro}
        required={item.obrigatorio}
        label={
          <span className="text-base text-slate-900">
            {item.nome} {item.critico && <Selo tom="grave">Crítico</Selo>}
          </span>
        }
      >
        <div className="flex flex-col gap-3">
          {item.ajuda && <p className="text-sm text-slate-600">{item.ajuda}</p>}
          <ControleDaResposta item={item} resposta={resposta} mudar={mudanca => responder(item.id, () => mudanca)} />
          <ProvasDoItem
            nome={item.nome}
            fotos={fotos}
            videos={videos}
            trocar={(caminho, riscada) => trocarPelaRiscada(item.id, caminho, riscada)}
            tirar={caminho => tirarArquivo(item.id, caminho)}
          />
          {(falhou || querNota || obs) && (
            <CaixaDeTexto
              rows={2}
              maxLength={1_000}
              aria-label={`Observação de ${item.nome}`}
              placeholder={item.critico && falhou ? 'O que foi feito?' : 'Observação'}
              value={obs}
              aoMudar={nova => responder(item.id, () => ({ obs: nova }))}
            />
          )}
          <div className="flex flex-wrap items-center gap-2">
            <Botao
              variante={pedeFoto ? 'primario' : 'secundario'}
              icone={<Camera aria-hidden size={16} />}
              disabled={cabem < 1 && videos.length >= MAXIMO_DE_VIDEOS_POR_ITEM}
              aria-label={`${pedeFoto ? 'Tire a foto' : 'Foto'}: ${item.nome}`}
              onClick={() => {
                // Starts refreshing the position without waiting for it, so the camera opens at
                // once and the location has time to arrive while the person frames the picture.
                void atualizarPosicao()
                setCamera(true)
              }}
            >
              {pedeFoto ? 'Tire a foto' : 'Foto'}
            </Botao>
            {!falhou && !querNota && !obs && (
              <Botao variante="fantasma" onClick={() => setQuerNota(true)}>
                Observação
              </Botao>
            )}
          </div>
        </div>
        {camera && (
          <CameraDeCampo
            titulo={item.nome}
            local={local}
            obterGeo={obterGeo}
            maximo={cabem}
            aoFechar={() => setCamera(false)}
            aoTerminar={imagens => {
              // The camera closes before the photos are attached, so the person gets the item back
              // without waiting for that work.
              setCamera(false)
              void juntarFotos(item.id, imagens)
            }}
            aoFilmar={
              videos.length < MAXIMO_DE_VIDEOS_POR_ITEM
                ? video => {
                    // Reached just while there is room for another video; at the limit the camera
                    // gets undefined in place of this handler.
                    setCamera(false)
                    void juntarVideo(item.id, video)
                  }
                : undefined
            }
          />
        )}
      </GrupoForm>
    </div>
  )
}
