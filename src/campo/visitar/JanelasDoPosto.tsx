/*
 * Three windows for what is written down at a post: the summary, an occurrence and the signature
 * of the person in charge. Each keeps a local draft, checks its one required text when the main
 * button is pressed and then passes the draft up; the parent saves, closes and sends back
 * `salvando`. The occurrence opens the camera and the signature opens a pad while the form stays
 * mounted, so the draft survives both.
 */
import { Camera, Sparkles, X } from 'lucide-react'
import { useState } from 'react'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import type { PosicaoDoAparelho } from '@/data/mapa/posicao'
import { comPontoFinal } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { CameraDeCampo } from '../checklists/camera/CameraDeCampo'
import { MAXIMO_DE_FOTOS_POR_ITEM } from '../checklists/limites'
import { acrescentarFrase, FRASES_DO_RESUMO, resumoAutomaticoDaVisita } from './resumoDaVisita'
import type { AssinaturaDoResponsavel, ParadaDaRota, VisitaAoPosto } from './visitaEstado'

interface DaVisita {
  parada: ParadaDaRota
  /**
   * Comes from the parent because the write runs there; the windows only show it on their main
   * button.
   */
  salvando: boolean
  aoFechar: () => void
}

interface PropsDoResumo extends DaVisita {
  visita: VisitaAoPosto
  aoGuardar: (resumo: string) => void
}

/**
 * The suggestion buttons pass the current text to `acrescentarFrase` and store what it returns, so
 * what was already typed takes part in the result.
 */
export function ResumoDaVisita({ parada, visita, salvando, aoGuardar, aoFechar }: PropsDoResumo) {
  // Read once, on mount: if `visita.resumo` changes later, the draft stays as typed, but
  // `alterada` starts comparing with the new value.
  const [resumo, setResumo] = useState(visita.resumo ?? '')
  // A rule gives a sentence when the field fails and false when it passes. The trim makes a text
  // of spaces alone count as empty, while the text handed to `aoGuardar` is not trimmed.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    resumo: !resumo.trim() && 'Escreva o que foi feito no posto.',
  }))
  return (
    <Janela
      open
      title="Resumo da visita"
      subtitulo={parada.postoNome}
      alterada={resumo !== (visita.resumo ?? '')}
      aoFechar={aoFechar}
      principal={{
        rotulo: 'Guardar o resumo',
        fazendo: 'Guardando…',
        gravando: salvando,
        // A truthy answer from `cobrarErros` stops the expression there, so the parent receives
        // nothing while the text is missing.
        aoClicar: () => cobrarErros() || aoGuardar(resumo),
      }}
    >
      <div className="flex flex-col gap-3">
        <CampoForm label="O que foi feito no posto" required error={erros.resumo}>
          <CaixaDeTexto rows={6} maxLength={5000} value={resumo} aoMudar={setResumo} />
        </CampoForm>
        <div className="flex flex-col items-start gap-2">
          <Botao
            variante="secundario"
            icone={<Sparkles aria-hidden size={16} />}
            onClick={() => setResumo(acrescentarFrase(resumo, resumoAutomaticoDaVisita(visita, parada.postoNome)))}
          >
            Começar pelo que já registrei
          </Botao>
          {FRASES_DO_RESUMO.map(frase => (
            <button
              key={frase}
              type="button"
              onClick={() => setResumo(acrescentarFrase(resumo, frase))}
              className="alvo rounded-full border border-slate-300 px-3 py-1.5 text-left text-sm text-slate-800 hover:bg-slate-50"
            >
              {frase}
            </button>
          ))}
        </div>
      </div>
    </Janela>
  )
}

interface PropsDaOcorrencia extends DaVisita {
  supervisorNome: string
  obterGeo: () => PosicaoDoAparelho | null
  /**
   * Each photo is a string that also serves as the `src` of its thumbnail in this window.
   */
  aoRegistrar: (ocorrencia: { texto: string; fotos: string[] }) => void
}

export function OcorrenciaNoPosto(props: PropsDaOcorrencia) {
  const { parada, supervisorNome, obterGeo, salvando, aoRegistrar, aoFechar } = props
  const [texto, setTexto] = useState('')
  // Photos are told apart by position. Removing index 1 from [a, b, c] gives [a, c] through
  // `toSpliced`, which returns a new array; changing the state in place would not make React
  // render again.
  const [fotos, setFotos] = useState<string[]>([])
  const [fotografando, setFotografando] = useState(false)
  // Room left under the limit per item: with a limit of 5 and 3 photos taken, the camera may take
  // 2. At 0 the button to photograph goes away, and removing a photo brings it back.
  const cabem = MAXIMO_DE_FOTOS_POR_ITEM - fotos.length
  // Photos alone are not enough: the text is required even when there are some.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({ texto: !texto.trim() && 'Escreva o que aconteceu.' }))
  return (
    <Janela
      open
      title="Ocorrência no posto"
      subtitulo={parada.postoNome}
      alterada={!!texto || fotos.length > 0}
      aoFechar={aoFechar}
      principal={{
        rotulo: 'Registrar',
        fazendo: 'Registrando…',
        gravando: salvando,
        aoClicar: () => cobrarErros() || aoRegistrar({ texto, fotos }),
      }}
    >
      <div className="flex flex-col gap-3">
        <CampoForm label="O que aconteceu" required error={erros.texto}>
          <CaixaDeTexto rows={4} maxLength={2000} value={texto} aoMudar={setTexto} />
        </CampoForm>
        <div className="flex flex-wrap items-center gap-2">
          {fotos.map((foto, i) => (
            <span key={i} className="relative">
              <img src={foto} alt={`Foto ${i + 1}`} className="size-16 rounded-md object-cover" />
              <button
                type="button"
                aria-label={`Tirar a foto ${i + 1}`}
                onClick={() => setFotos(fotos.toSpliced(i, 1))}
                className="absolute -top-2 -right-2 grid size-7 place-items-center rounded-full bg-slate-900 text-white"
              >
                <X aria-hidden size={14} />
              </button>
            </span>
          ))}
          {cabem > 0 && (
            <Botao
              variante="secundario"
              icone={<Camera aria-hidden size={18} />}
              className="min-h-12"
              onClick={() => setFotografando(true)}
            >
              Fotografar
            </Botao>
          )}
        </div>
      </div>
      {fotografando && (
        <CameraDeCampo
          titulo="Ocorrência"
          local={parada.postoNome}
          extra={`Supervisor: ${supervisorNome}`}
          obterGeo={obterGeo}
          maximo={cabem}
          aoTerminar={novas => {
            // Added after the earlier ones, since the camera can be opened more than once.
            // `maximo` came from this same `fotos`, so the total keeps to the limit as long as the
            // camera respects it.
            setFotos([...fotos, ...novas])
            // Hides the camera alone; the occurrence window stays open with its text and photos,
            // still to be registered.
            setFotografando(false)
          }}
          aoFechar={() => setFotografando(false)}
        />
      )}
    </Janela>
  )
}

interface PropsDaAssinatura extends DaVisita {
  assinatura: AssinaturaDoResponsavel | null
  /**
   * Called when the pad confirms, with name, role and drawing together. The promise goes back to
   * the pad instead of being dropped.
   */
  aoAssinar: (assinatura: { nome: string; cargo: string; desenho: string }) => Promise<unknown>
}

export function AssinaturaDoPosto({ parada, assinatura, salvando, aoAssinar, aoFechar }: PropsDaAssinatura) {
  // A signature already collected fills in the name and the role, but not the drawing: signing
  // again goes through the pad and produces a new one.
  const [nome, setNome] = useState(assinatura?.nome ?? '')
  const [cargo, setCargo] = useState(assinatura?.cargo ?? '')
  // Second stage, over the form. Cancelling the pad returns to the form with name and role intact;
  // confirming does not reset this flag, so the pad stays until the parent closes the window.
  const [assinando, setAssinando] = useState(false)
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    nome: !nome.trim() && 'Escreva o nome de quem assina.',
  }))
  return (
    <>
      <Janela
        open
        title="Assinatura do responsável"
        subtitulo={parada.postoNome}
        aoFechar={aoFechar}
        principal={{
          rotulo: 'Assinar',
          fazendo: 'Assinando…',
          gravando: salvando,
          // The pad opens only with a name filled in, because its subtitle states who confirms the
          // visit. A blank role does not hold it back.
          aoClicar: () => cobrarErros() || setAssinando(true),
        }}
      >
        <div className="flex flex-col gap-3">
          <CampoForm label="Nome" required error={erros.nome}>
            <CampoTexto autoComplete="off" maxLength={120} value={nome} aoMudar={setNome} />
          </CampoForm>
          <CampoForm label="Cargo">
            <CampoTexto autoComplete="off" maxLength={120} value={cargo} aoMudar={setCargo} />
          </CampoForm>
        </div>
      </Janela>
      {assinando && (
        <AssinaturaPad
          titulo="Assine aqui"
          subtitulo={`${nome} confirma a visita de supervisão a ${comPontoFinal(parada.postoNome)}`}
          confirmarLabel="Confirmar"
          aoConfirmar={desenho => aoAssinar({ nome, cargo, desenho })}
          aoCancelar={() => setAssinando(false)}
        />
      )}
    </>
  )
}
