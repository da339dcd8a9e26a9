import { useEffect, useEffectEvent, useState } from 'react'
import { Aviso } from '../ui/avisos/Aviso'
import { ErroComTentar } from '../ui/formulario/ErroComTentar'
import { BotaoCancelar } from '../ui/janelas/BotaoCancelar'
import { Janela } from '../ui/janelas/Janela'
import { type Autorizador, esperarAutorizador, type ResultadoDaAutorizacao } from './autorizacao'
import type { Enquadramento } from './enquadramentoFacial'
import { useModelosDoRosto } from './useModelosDoRosto'
import { useWebcam } from './useWebcam'
import { VisorDoRosto } from './VisorDoRosto'

interface Props {
  titulo: string
  subtitulo?: string
  comFoto?: boolean
  autorizadores: readonly Autorizador[]
  aoConfirmar: (resultado: ResultadoDaAutorizacao) => void
  aoCancelar: () => void
}

/** Diz qual das pessoas dadas mostrou o rosto; o que isso autoriza, decide quem chama. */
export function AutorizacaoFacial({
  titulo,
  subtitulo,
  comFoto = false,
  autorizadores,
  aoConfirmar,
  aoCancelar,
}: Props) {
  const { videoRef, ready, error } = useWebcam()
  const modelos = useModelosDoRosto()
  const [guia, mostrar] = useState<Enquadramento>()
  const [falhou, setFalhou] = useState(false)
  const deAgora = useEffectEvent(() => autorizadores)
  const entregar = useEffectEvent(aoConfirmar)

  useEffect(() => {
    const video = videoRef.current
    if (!video || !ready || !modelos.prontos || falhou) return
    const controle = new AbortController()
    esperarAutorizador({ video, autorizadores: () => deAgora(), comFoto, mostrar, sinal: controle.signal }).then(
      resultado => resultado && entregar(resultado),
      () => setFalhou(true),
    )
    return () => controle.abort()
  }, [videoRef, ready, modelos.prontos, comFoto, falhou])

  const cancelar = <BotaoCancelar />
  return (
    <Janela open title={titulo} aoFechar={aoCancelar} footer={cancelar}>
      <div className="mx-auto flex max-w-xs flex-col gap-3">
        {subtitulo && <p className="text-center text-sm text-slate-600">{subtitulo}</p>}
        {error && (
          <Aviso gravidade="impede" papel="alert">
            {error}
          </Aviso>
        )}
        {modelos.erro && <ErroComTentar mensagem={modelos.erro} aoTentar={modelos.tentarDeNovo} />}
        {falhou && <ErroComTentar mensagem="Não consegui ler o rosto." aoTentar={() => setFalhou(false)} />}
        <VisorDoRosto videoRef={videoRef} situacao={guia?.situacao} emPe />
        <p role="status" className="min-h-12 text-center font-medium">
          {!error && !modelos.erro && (guia?.instrucao ?? 'Abrindo a câmera…')}
        </p>
      </div>
    </Janela>
  )
}
