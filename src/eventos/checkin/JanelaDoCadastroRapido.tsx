/*
 * Runs the window that registers someone on the spot: it collects a short form, reads the face
 * from the webcam and saves both in one go. Pressing the button first checks the form and the
 * camera, then freezes one frame and passes it through face detection, capture acceptance and the
 * duplicate check before anything is saved. Each refusal is a toast that leaves the window open
 * with the form as typed. Only a successful save closes it. The busy flag covers the whole
 * attempt, including the time spent on the confirmation question.
 */
import { useEffect, useState } from 'react'
import type { Prestador } from '@/cadastro/prestador'
import { getFaceDescriptor } from '@/data/rosto/face'
import { descriptorV2SeHouver, prepararMotorV2 } from '@/data/rosto/faceV2'
import { congelar, fotoEspelhada } from '@/data/rosto/quadro'
import { aceiteDaCaptura } from '@/data/rosto/qualidadeFoto'
import { useModelosDoRosto } from '@/data/rosto/useModelosDoRosto'
import { useWebcam } from '@/data/rosto/useWebcam'
import { VisorDoRosto } from '@/data/rosto/VisorDoRosto'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Dito } from '@/data/ui/avisos/Dito'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import type { BiometriaFacial } from '@/ponto/tipos'
import { mensagemDeErro } from '@/sessao/erros/frases'
import {
  cadastrarNaHora,
  conferirRepetido,
  errosDoCadastroRapido,
  FORMULARIO_RAPIDO_VAZIO,
  type FormularioRapido,
  perguntaDoBloqueado,
} from './cadastroRapido'

/**
 * Both lists serve only the duplicate check, so a person absent from them is not recognised by
 * that check.
 */
interface Props {
  prestadores: readonly Prestador[]
  rostos: readonly BiometriaFacial[]
  aoFechar: () => void
}

/** Para quem chega à porta sem ficha: o bastante para ser escalado e pago, e o rosto tirado ali mesmo. */
export function JanelaDoCadastroRapido({ prestadores, rostos, aoFechar }: Props) {
  const notify = useToast()
  const { form, mudar, alterado } = useRascunho(() => FORMULARIO_RAPIDO_VAZIO)
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoCadastroRapido(form))
  const { videoRef, ready, error } = useWebcam()
  const modelos = useModelosDoRosto()
  const [gravando, setGravando] = useState(false)
  // The function is handed over as the effect itself, so whatever it returns is treated by React
  // as the cleanup. The empty list ties it to mounting, not to each keystroke.
  useEffect(prepararMotorV2, [])
  // Merges the change into the draft that mudar hands in, not into the form captured by this
  // render, so the other fields are kept.
  const campo = (mudanca: Partial<FormularioRapido>) => mudar(antes => ({ ...antes, ...mudanca }))
  const recusar = (frase: string) => notify(frase, 'error')
  const olheDeFrente = ready
    ? 'De frente, com o rosto inteiro no oval, sem boné nem óculos escuros.'
    : 'Abrindo a câmera…'
  // Models come before the camera in the hint: the request to face forward appears only when both
  // are ready. A camera error replaces either text below the viewfinder.
  const dica = modelos.prontos ? olheDeFrente : 'Carregando a IA de reconhecimento…'

  async function lerECadastrar(video: HTMLVideoElement) {
    // Detection, acceptance, the second descriptor and the portrait all use this one frame.
    // Reading the live video at each step could mix different moments, or different people.
    const quadro = congelar(video)
    const rosto = await getFaceDescriptor(quadro)
    if (!rosto) return recusar('Rosto não detectado. Posicione a pessoa na câmera e tente de novo.')
    const { ok, motivo } = aceiteDaCaptura(quadro, rosto)
    if (!ok) return recusar(motivo)
    // Runs before the slower second descriptor and the portrait, so a repeated person is refused
    // without waiting for them.
    const { impede, aviso, bloqueado } = conferirRepetido(form, rosto.descriptor, rostos, prestadores)
    if (impede) return recusar(impede)
    // Answering no ends the attempt without a toast: nothing was written and the form stays open.
    if (bloqueado && !(await pedirConfirmacao(perguntaDoBloqueado(bloqueado)))) return
    if (aviso) notify(aviso)
    const descriptorV2 = await descriptorV2SeHouver(quadro, rosto.landmarks.positions)
    const retrato = await fotoEspelhada(quadro)
    // This inner catch gives a failed save its own sentence. Failures in the earlier steps go up
    // to the general message in cadastrar.
    try {
      notify(await cadastrarNaHora(form, { descriptor: rosto.descriptor, descriptorV2, retrato }))
    } catch (erro) {
      return recusar(`Não criei a ficha: ${mensagemDeErro(erro, 'criar a ficha')}`)
    }
    // Reached only after the save went through, since each refusal above returns first.
    aoFechar()
  }

  async function cadastrar() {
    if (cobrarErros()) return
    const video = videoRef.current
    // The ref is empty until the video element is mounted, hence the check on both the element and
    // the camera state.
    if (!ready || !video) return recusar('Abra a câmera antes — a foto do rosto é obrigatória.')
    setGravando(true)
    try {
      // The await matters: without it the finally would clear the busy flag at once and the catch
      // would miss rejections.
      await lerECadastrar(video)
    } catch {
      recusar('Erro no cadastro rápido.')
    } finally {
      setGravando(false)
    }
  }

  return (
    <Janela
      open
      size="lg"
      title="Cadastro rápido"
      alterada={alterado}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Cadastrar', fazendo: 'Cadastrando…', gravando, aoClicar: cadastrar }}
    >
      <div className="grid gap-5 md:grid-cols-2">
        <div className="flex flex-col gap-2">
          <VisorDoRosto videoRef={videoRef} />
          <Dito className="min-h-5 text-center text-sm text-slate-600">{error ?? dica}</Dito>
          {modelos.erro && <Aviso gravidade="impede">{modelos.erro}</Aviso>}
        </div>
        <GradeDoFormulario>
          <CampoForm label="Nome" required error={erros.nome}>
            <CampoTexto value={form.nome} maxLength={120} autoComplete="off" aoMudar={nome => campo({ nome })} />
          </CampoForm>
          <CampoForm label="CPF" required error={erros.cpf}>
            <CampoTexto value={form.cpf} maxLength={18} inputMode="numeric" aoMudar={cpf => campo({ cpf })} />
          </CampoForm>
          <CampoForm label="Chave PIX" hint="Em branco, vale o CPF.">
            <CampoTexto value={form.pixChave} maxLength={99} aoMudar={pixChave => campo({ pixChave })} />
          </CampoForm>
          <CampoForm label="Diária" hint="Vale quando a vaga não tem valor.">
            <CampoDinheiro valueCents={form.diariaCentavos} aoMudar={diariaCentavos => campo({ diariaCentavos })} />
          </CampoForm>
        </GradeDoFormulario>
      </div>
    </Janela>
  )
}
