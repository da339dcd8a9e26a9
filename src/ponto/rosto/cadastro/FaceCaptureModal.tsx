/*
 * Shows the webcam and offers three sources for a face: the camera, an image from the device and
 * the photo already on the person's record. Each source is wrapped as a reader function and handed
 * to `cadastrar`, which runs it, reports its steps through `passo` and saves the result. The
 * buttons share one gate, `livre`, so a second reading can't start while one is running.
 */
import { Camera, IdCard, ImageUp } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { prepararMotorV2 } from '@/data/rosto/faceV2'
import { useModelosDoRosto } from '@/data/rosto/useModelosDoRosto'
import { useWebcam } from '@/data/rosto/useWebcam'
import { VisorDoRosto } from '@/data/rosto/VisorDoRosto'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Dito } from '@/data/ui/avisos/Dito'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import type { DonoDoRosto } from './gravarBiometria'
import { lerDaCamera, lerDaFotoDoCadastro, lerDoArquivo } from './lerRosto'
import { useCadastroDoRosto } from './useCadastroDoRosto'

interface Props extends DonoDoRosto {
  /** A que a ficha da pessoa já tem. */
  foto?: string | Blob | null
  /** Começa por escolher uma imagem do aparelho. */
  daGaleria?: boolean
  /**
   * Called once the face is saved, and only if the window is still open by then.
   */
  aoConcluir: () => void
  aoFechar: () => void
}

/**
 * What is left in `dono` after the window's own props are taken out is the owner of the face,
 * passed on whole to the saving code.
 */
export function FaceCaptureModal({ foto, daGaleria = false, aoConcluir, aoFechar, ...dono }: Props) {
  const { videoRef, ready, error } = useWebcam()
  const modelos = useModelosDoRosto()
  const conectado = useTemServidor()
  const { passo, erro, cadastrar } = useCadastroDoRosto(dono, aoConcluir)
  const seletor = useRef<HTMLInputElement>(null)
  // The function is itself the effect, so it runs on mount and whatever it returns is used as the
  // cleanup.
  useEffect(prepararMotorV2, [])

  // The server is required because a new face is compared with the registered ones before it is
  // saved. An empty `passo` means no reading is under way.
  const livre = modelos.prontos && conectado && !passo
  // Waits for the models, since an image picked earlier could not be read yet.
  useEffect(() => {
    if (daGaleria && modelos.prontos) seletor.current?.click()
  }, [daGaleria, modelos.prontos])
  // If the models failed to load this is false, and the error with its retry button speaks
  // instead.
  const dica = modelos.prontos
    ? 'De frente, com o rosto inteiro no oval, sem boné nem óculos escuros.'
    : !modelos.erro && 'Carregando a IA de reconhecimento…'
  // The ref is filled by the time this runs, because the button stays disabled until the webcam is
  // ready. The second argument is the phrase for a failure that brings no message of its own.
  const daCamera = () => cadastrar(contar => lerDaCamera(videoRef.current!, contar), 'Erro ao processar a captura.')
  // The picker hands over a list with at least one file; only the first is read.
  const doArquivo = ([arquivo]: [File, ...File[]]) =>
    cadastrar(contar => lerDoArquivo(arquivo, contar), 'Erro ao processar a imagem.')
  // Takes the photo as an argument so that the check on `foto` at the button also rules out null
  // here.
  const doCadastro = (guardada: string | Blob) =>
    cadastrar(
      contar => lerDaFotoDoCadastro(guardada, contar),
      'Não foi possível ler a foto do cadastro. Use "Tirar foto" ou "Carregar foto".',
    )

  const fontes = (
    <>
      {foto && (
        <Botao
          variante="fantasma"
          disabled={!livre}
          icone={<IdCard aria-hidden size={16} />}
          onClick={() => doCadastro(foto)}
        >
          Foto do cadastro
        </Botao>
      )}
      <Botao
        variante="secundario"
        disabled={!livre}
        icone={<ImageUp aria-hidden size={16} />}
        onClick={() => seletor.current?.click()}
      >
        Carregar foto
      </Botao>
      <Botao disabled={!livre || !ready} icone={<Camera aria-hidden size={16} />} onClick={daCamera}>
        Tirar foto
      </Botao>
    </>
  )
  // The step in progress takes the place of the hint, and both share one line so the layout
  // doesn't jump.
  return (
    <Janela open subtitulo="Biometria facial" title={dono.nome} aoFechar={aoFechar} footer={fontes}>
      <div className="flex flex-col gap-3">
        <VisorDoRosto videoRef={videoRef}>
          {error && (
            <p
              role="alert"
              className="absolute inset-0 flex items-center justify-center bg-slate-900 p-6 text-center text-sm text-white"
            >
              {error}
            </p>
          )}
        </VisorDoRosto>
        <Dito className="min-h-5 text-center text-sm text-slate-600">{passo || dica}</Dito>
        {!conectado && (
          <Aviso papel="status">Sem conexão. O rosto só é gravado depois de comparado com os já cadastrados.</Aviso>
        )}
        {modelos.erro && <ErroComTentar mensagem={modelos.erro} aoTentar={modelos.tentarDeNovo} />}
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        )}
        <SeletorDeArquivo ref={seletor} accept="image/*" aria-label="Foto do rosto" aoEscolher={doArquivo} />
      </div>
    </Janela>
  )
}
