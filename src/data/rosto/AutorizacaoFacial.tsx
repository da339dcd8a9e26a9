/*
 * Opens the camera in a window and waits until one of `autorizadores` is recognised. `olhando`
 * governs it all: once the webcam and the models are ready and no reading has failed, one effect
 * starts the search and the other restarts the clock. The result goes out through `aoConfirmar`. A
 * problem or a long wait only adds the `saida` button, and the search goes on after the wait runs
 * out.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { Aviso } from '../ui/avisos/Aviso'
import { Dito } from '../ui/avisos/Dito'
import { ErroComTentar } from '../ui/formulario/ErroComTentar'
import { BotaoCancelar } from '../ui/janelas/BotaoCancelar'
import { Janela } from '../ui/janelas/Janela'
import { Botao } from '../ui/pagina/Botao'
import { type Autorizador, esperarAutorizador, type PorqueSemRosto, type ResultadoDaAutorizacao } from './autorizacao'
import type { Enquadramento } from './enquadramentoFacial'
import { useModelosDoRosto } from './useModelosDoRosto'
import { useWebcam } from './useWebcam'
import { VisorDoRosto } from './VisorDoRosto'

/** Depois deste tempo, quem não foi reconhecido já não o será. */
const PACIENCIA_MS = 20_000

interface Props {
  titulo: string
  subtitulo?: string
  comFoto?: boolean
  autorizadores: readonly Autorizador[]
  /** O que ainda se pode fazer quando o rosto não se confirma. Sem ela, só cancelar. */
  saida?: { texto: string; aoSair: (porque: PorqueSemRosto) => void }
  aoConfirmar: (resultado: ResultadoDaAutorizacao) => void
  aoCancelar: () => void
}

/** Diz qual das pessoas dadas mostrou o rosto; o que isso autoriza, decide quem chama. */
export function AutorizacaoFacial({
  titulo,
  subtitulo,
  comFoto = false,
  autorizadores,
  saida,
  aoConfirmar,
  aoCancelar,
}: Props) {
  const { videoRef, ready, error } = useWebcam()
  const modelos = useModelosDoRosto()
  const [guia, mostrar] = useState<Enquadramento>()
  // Going true turns `olhando` off, which ends the search; the retry button sets it back to false
  // and so starts a new one.
  const [falhou, setFalhou] = useState(false)
  const [demorou, setDemorou] = useState(false)
  const olhando = ready && modelos.prontos && !falhou
  // The search asks for the list through this function, so it sees the latest one. As effect
  // events, this and `entregar` stay out of the dependencies, and a new array or callback from the
  // parent does not restart the search.
  const deAgora = useEffectEvent(() => autorizadores)
  const entregar = useEffectEvent(aoConfirmar)

  useEffect(() => {
    const video = videoRef.current
    // While the camera or the models are loading there is nothing to search; the effect runs again
    // when `olhando` changes.
    if (!video || !olhando) return
    const controle = new AbortController()
    esperarAutorizador({ video, autorizadores: () => deAgora(), comFoto, mostrar, sinal: controle.signal }).then(
      resultado => resultado && entregar(resultado),
      () => setFalhou(true),
    )
    // Closing the window, or any change in the dependencies, stops this search before another
    // begins.
    return () => controle.abort()
  }, [videoRef, olhando, comFoto])

  // biome-ignore lint/correctness/useExhaustiveDependencies: a câmera que demora a abrir não gasta o tempo de quem a espera
  useEffect(() => {
    const relogio = setTimeout(() => setDemorou(true), PACIENCIA_MS)
    return () => {
      clearTimeout(relogio)
      // Each change of `olhando` gives the full 20 seconds again, so a wait that ran out while the
      // camera was opening does not count against the person.
      setDemorou(false)
    }
  }, [olhando])

  const temSaida = saida && (error || modelos.erro || falhou || demorou)
  const botoes = (
    <>
      <BotaoCancelar />
      {temSaida && (
        <Botao variante="secundario" onClick={() => saida.aoSair(olhando ? 'rosto' : 'camera')}>
          {saida.texto}
        </Botao>
      )}
    </>
  )
  return (
    <Janela open title={titulo} aoFechar={aoCancelar} footer={botoes}>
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
        <Dito className="min-h-12 text-center font-medium">
          {!error && !modelos.erro && (guia?.instrucao ?? 'Abrindo a câmera…')}
        </Dito>
      </div>
    </Janela>
  )
}
