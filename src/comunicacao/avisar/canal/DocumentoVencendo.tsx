/*
 * Edits the notice about expiring documents over a local draft: the switch and the chosen
 * documents in one state, the days as typed text in another. The switch and the "Gravar" button
 * both go through `configurar`, which sends the draft and then replaces it with the setting that
 * comes back. Ticking a document changes only the draft until one of those two is used.
 */
import { useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { DOCUMENTOS_VIGIADOS, diasDigitados, documentosVigiados } from '../canais'
import type { AvisoDeDocumentoVencendo } from '../tipos'
import { configurarDocumentoVencendo, confirmarDocumentoVencendo } from './canalAcao'

const emTexto = (dias: readonly number[]): string => dias.join(', ')

interface Props {
  guardado: AvisoDeDocumentoVencendo
  podeMudar: boolean
}

/** O aviso que cada colaborador recebe antes de um documento dele vencer. */
export function DocumentoVencendo({ guardado, podeMudar }: Props) {
  // `guardado` is read only when the component mounts; a later change of the prop does not reach
  // these states. The parent therefore gives a new `key` when the saved setting changes.
  const [mostrado, setMostrado] = useState(guardado)
  // Kept as raw text, so that half-typed input such as "30, " is not rewritten while the person is
  // still typing.
  const [dias, setDias] = useState(emTexto(guardado.antecedenciaDias))
  const { gravar, gravando } = useGravacao()
  const { ativo, documentos } = mostrado

  // `ligar` has three cases: true asks for confirmation before saving, false saves at once, and
  // undefined, from the button, leaves `ativo` out of the request. The days and documents go along
  // in all of them, so using the switch also saves edits pending in the other fields.
  const configurar = (frase: string, ligar?: boolean) =>
    gravar(async () => {
      // Read once and used for both the confirmation and the save, so what the person confirms is
      // what gets sent. Text without digits gives an empty list.
      const antecedenciaDias = diasDigitados(dias)
      const pode = !ligar || (await confirmarDocumentoVencendo(antecedenciaDias))
      // On refusal nothing is sent and the draft is untouched. The box goes on showing the
      // previous value, because it is drawn from `ativo` and not from the click.
      if (!pode) return null
      const { docVencendo } = await configurarDocumentoVencendo({
        antecedenciaDias,
        documentos,
        ...(ligar !== undefined && { ativo: ligar }),
      })
      // Shows what the save returned instead of what was typed, so any adjustment made to the days
      // is visible straight away.
      setMostrado(docVencendo)
      setDias(emTexto(docVencendo.antecedenciaDias))
      return frase
    }, 'gravar')

  // The `fieldset` disables all the fields together, during a save as well as for whoever cannot
  // change them; this keeps the draft from being edited and then overwritten by the answer.
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao apoio="Todo dia, às 8h20, a quem tem um documento para vencer. Freelancers não recebem.">
        Documento vencendo
      </CabecalhoDoCartao>
      <fieldset disabled={gravando || !podeMudar} className="flex min-w-0 flex-col gap-3">
        <LinhaDeMarcar
          checked={ativo}
          aoMudar={ligar => configurar(`Aviso de documento vencendo ${ligar ? 'ligado' : 'desligado'}.`, ligar)}
        >
          Avisar os colaboradores
        </LinhaDeMarcar>
        <CampoForm label="Quantos dias antes" hint="Um aviso para cada um destes prazos." className="max-w-xs">
          <CampoTexto value={dias} aoMudar={setDias} placeholder="30, 15 e 7" />
        </CampoForm>
        <GrupoForm label="Documentos">
          <div className="flex flex-wrap gap-x-6">
            {documentosVigiados.map(documento => (
              <LinhaDeMarcar
                key={documento}
                checked={documentos.includes(documento)}
                aoMudar={marcado =>
                  setMostrado(atual => ({
                    ...atual,
                    documentos: marcado
                      ? [...atual.documentos, documento]
                      : atual.documentos.filter(outro => outro !== documento),
                  }))
                }
              >
                {DOCUMENTOS_VIGIADOS[documento].rotulo}
              </LinhaDeMarcar>
            ))}
          </div>
        </GrupoForm>
        {podeMudar && (
          <Botao className="self-start" disabled={gravando} onClick={() => configurar('Gravado.')}>
            {gravando ? 'Gravando…' : 'Gravar'}
          </Botao>
        )}
      </fieldset>
    </SecaoDaPagina>
  )
}
