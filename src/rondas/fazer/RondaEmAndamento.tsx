/*
 * Runs the screen of an execution in progress, in one of two forms: a ponto base shows its live
 * card and windows, any other ronda shows its list of points and the QR reader. useVoltaNaRua
 * supplies the position, the passages, the tags and the saving actions, while this component
 * decides which dialog is open and which photos to ask for. Ending does not navigate by itself:
 * the screen leaves through aoVoltar once execucao.status is no longer em_andamento and nobody is
 * in the middle of a dialog.
 */
import { ArrowLeft, Flag, QrCode, TriangleAlert, Volume2, VolumeX } from 'lucide-react'
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { CameraDeCampo } from '@/campo/checklists/camera/CameraDeCampo'
import { LeitorQR } from '@/data/aparelho/LeitorQR'
import { horaDoInstante } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Pagina } from '@/data/ui/pagina/Pagina'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { ehPontoBase } from '../programar/rondaProgramacao'
import type { ExecucaoRonda, PontoDeRonda, Ronda } from '../tipos'
import { CartaoDaBaseAoVivo } from './CartaoDaBaseAoVivo'
import { FilaDoCelular, useFilaDoCelular } from './FilaDoCelular'
import { EncerrarIncompleta, ExplicarAusencia, NovaAlteracao } from './JanelasDaVolta'
import { PainelDasJanelas } from './PainelDasJanelas'
import { PontosDaVolta } from './PontosDaVolta'
import { type Batido, useVoltaNaRua } from './useVoltaNaRua'
import { ligarVoz, vozLigada } from './voz'

/**
 * A single value, so two dialogs can't be open together. The photo case carries its point, which
 * gives the camera its title and tells guardarFoto where the picture belongs.
 */
type Aberta = 'qr' | 'fim' | 'alteracao' | 'ausencia' | { foto: PontoDeRonda }

interface Props {
  execucao: ExecucaoRonda
  /** Com ela, as outras que cobriram o mesmo ponto base. */
  daRonda: readonly ExecucaoRonda[]
  ronda: Ronda
  /** Vem antes de tudo. */
  aviso: ReactNode
  /**
   * Passed on to useVoltaNaRua; this screen draws nothing of its own for a point just marked.
   */
  aoBater: (batido: Batido) => void
  aoVoltar: () => void
}

/** A volta que se está fazendo neste telefone. */
export function RondaEmAndamento({ execucao, daRonda, ronda, aviso, aoBater, aoVoltar }: Props) {
  const notify = useToast()
  const naRua = useVoltaNaRua({ execucao, ronda, aoBater })
  const fila = useFilaDoCelular()
  const { nomeExibicao } = useIdentidadeVisual()
  /** O que vai escrito nas fotos. */
  const quem = [execucao.funcionarioNome, nomeExibicao].filter(Boolean).join(' · ')
  const [aberta, setAberta] = useState<Aberta | null>(null)
  // Ids put off with "Depois". This only silences the alert, and only while the screen stays
  // mounted: the point's line goes on offering the photo.
  const [dispensadas, setDispensadas] = useState<readonly string[]>([])
  /** As fotos tiradas que ainda esperam pelo servidor: sem sinal são segundos, e a pessoa já vai no ponto seguinte. */
  const [subindo, setSubindo] = useState<readonly string[]>([])
  // The function itself is passed, so React calls it once, on mount. From then on this copy is
  // what redraws the icon.
  const [comVoz, setComVoz] = useState(vozLigada)
  const { gravar, gravando } = useGravacao({ frase: erro => (erro as Error).message })
  const fechar = () => setAberta(null)
  const ehBase = ehPontoBase(ronda)
  const { pontos, passagens, posicao, semFoto, etiquetas, obterGeo } = naRua
  // Without this filter the alert would ask again for a photo already taken and still on its way.
  const semFotoNenhuma = semFoto.filter(({ id }) => !subindo.includes(id))
  // One request at a time. If A is uploading, B was put off and C still owes its photo, the alert
  // is about C; with none left it disappears.
  const devendo = semFotoNenhuma.find(({ id }) => !dispensadas.includes(id))
  const fotografar = (foto: PontoDeRonda) => setAberta({ foto })

  // A volta pode acabar com uma janela aberta: quem está a escrever acaba antes de a tela mudar.
  const escrevendo = aberta !== null && aberta !== 'qr' && !(aberta === 'fim' && execucao.status === 'concluida')
  // Watches the status and not the button, so an execution ended some other way also closes the
  // screen. An open alteração, absence or camera holds it back until fechar runs; the QR reader
  // does not, nor does the ending dialog once the status is concluida.
  const acabou = execucao.status !== 'em_andamento' && !escrevendo
  // Reads the latest aoVoltar without making it a dependency. As a dependency, a new function from
  // the parent on another render would run the effect again and call it twice.
  const voltar = useEffectEvent(aoVoltar)
  useEffect(() => {
    if (acabou) voltar()
  }, [acabou])

  // When the volta can be concluded it is saved at once, through gravar, which also disables the
  // button meanwhile. Otherwise EncerrarIncompleta opens first, and it receives the same
  // naRua.encerrar.
  function encerrar() {
    if (naRua.podeConcluir()) void gravar(() => naRua.encerrar())
    else setAberta('fim')
  }

  async function guardarFoto(ponto: PontoDeRonda, foto: string | undefined) {
    // The camera closes before the upload, so a slow network does not hold the person on this
    // screen. Finishing with no picture saves nothing, and the point goes on owing it.
    fechar()
    if (!foto) return
    // Set before the await, so the request disappears as soon as the photo is taken.
    setSubindo(antes => [...antes, ponto.id])
    try {
      notify(await naRua.guardarFoto(ponto, foto))
    } catch (erro) {
      notify((erro as Error).message, 'error')
    }
    // Reached after success and after failure alike, since the catch does not rethrow. After a
    // failure the point is asked for again if semFoto still has it. The list is updated from its
    // previous value because another photo may have started during the await.
    setSubindo(antes => antes.filter(id => id !== ponto.id))
  }

  function trocarVoz() {
    // Both lines use the comVoz of this render, which setComVoz does not change on the spot, so
    // the setting and the icon get the same value.
    ligarVoz(!comVoz)
    setComVoz(!comVoz)
  }

  return (
    <Pagina>
      <div className="mx-auto flex w-full max-w-2xl flex-col gap-4">
        {aviso}
        <header className="flex items-center gap-3">
          <BotaoIcone title="Ver todas as rondas" onClick={aoVoltar}>
            <ArrowLeft aria-hidden size={20} />
          </BotaoIcone>
          <div className="min-w-0 flex-1">
            <h2 className="truncate text-lg font-semibold text-slate-900">{ronda.nome}</h2>
            <p className="text-sm text-slate-600">
              {execucao.funcionarioNome} · desde as {horaDoInstante(execucao.iniciadaEm)}
              {!ehBase && ` · ${passagens.length} de ${pontos.length} pontos`}
            </p>
          </div>
          {ehBase && (
            <BotaoIcone title={comVoz ? 'Calar os avisos falados' : 'Ligar os avisos falados'} onClick={trocarVoz}>
              {comVoz ? <Volume2 aria-hidden size={20} /> : <VolumeX aria-hidden size={20} />}
            </BotaoIcone>
          )}
        </header>

        <FilaDoCelular fila={fila} />
        {naRua.avisoDoGps && <Aviso papel="status">{naRua.avisoDoGps}</Aviso>}
        {etiquetas.estado === 'ligada' && <Aviso gravidade="info">Encoste o celular na etiqueta do ponto.</Aviso>}
        {etiquetas.estado === 'erro' && (
          <Aviso
            acoes={
              <Botao variante="secundario" onClick={naRua.religarEtiquetas}>
                Tentar de novo
              </Botao>
            }
          >
            {etiquetas.motivo}
          </Aviso>
        )}
        {devendo && (
          <Aviso
            papel="alert"
            acoes={
              <>
                <Botao className="min-h-12" onClick={() => fotografar(devendo)}>
                  Fotografar agora
                </Botao>
                <Botao
                  variante="secundario"
                  className="min-h-12"
                  onClick={() => setDispensadas(antes => [...antes, devendo.id])}
                >
                  Depois
                </Botao>
              </>
            }
          >
            A foto de {devendo.nome} é obrigatória.
          </Aviso>
        )}

        {ehBase ? (
          <div className="cartao flex flex-col gap-3">
            <CartaoDaBaseAoVivo ronda={ronda} execucao={execucao} noTelefone={{ fila }} />
            <PainelDasJanelas ronda={ronda} execucaoAtiva={execucao} execucoes={daRonda} />
            {(naRua.base?.situacao === 'fora' || naRua.base?.situacao === 'a-caminho') && (
              <Botao variante="secundario" className="min-h-12" onClick={() => setAberta('ausencia')}>
                Dizer por que estou fora
              </Botao>
            )}
          </div>
        ) : (
          <PontosDaVolta
            pontos={pontos}
            passagens={passagens}
            semFoto={semFotoNenhuma}
            posicao={posicao}
            aoFotografar={fotografar}
          />
        )}

        <div className="flex flex-wrap gap-2">
          {!ehBase && (
            <Botao
              className="min-h-12 basis-full"
              icone={<QrCode aria-hidden size={18} />}
              onClick={() => setAberta('qr')}
            >
              Ler o QR do ponto
            </Botao>
          )}
          <Botao
            variante="secundario"
            className="min-h-12 flex-1"
            icone={<TriangleAlert aria-hidden size={18} />}
            onClick={() => setAberta('alteracao')}
          >
            Registrar alteração
          </Botao>
          <Botao
            variante="secundario"
            className="min-h-12 flex-1"
            icone={<Flag aria-hidden size={18} />}
            disabled={gravando}
            onClick={encerrar}
          >
            {ehBase ? 'Encerrar o ponto base' : 'Encerrar a ronda'}
          </Botao>
        </div>
      </div>

      {aberta === 'qr' && (
        <LeitorQR
          aoLer={texto => {
            // The reader closes whatever the code says: after a refused QR, reading again takes
            // another tap on the button.
            fechar()
            naRua.lerQr(texto)
          }}
          aoFechar={fechar}
        />
      )}
      {aberta === 'fim' && (
        <EncerrarIncompleta
          feitos={passagens.length}
          total={pontos.length}
          aoEncerrar={naRua.encerrar}
          aoFechar={fechar}
        />
      )}
      {aberta === 'alteracao' && (
        <NovaAlteracao
          rondaNome={ronda.nome}
          guardaNome={quem}
          obterGeo={obterGeo}
          aoRegistrar={naRua.registrarAlteracao}
          aoFechar={fechar}
        />
      )}
      {aberta === 'ausencia' && <ExplicarAusencia aoExplicar={naRua.explicarAusencia} aoFechar={fechar} />}
      {typeof aberta === 'object' && aberta && (
        <CameraDeCampo
          titulo={`Foto de ${aberta.foto.nome}`}
          local={aberta.foto.nome}
          extra={quem}
          comSegundos
          obterGeo={obterGeo}
          maximo={1}
          aoTerminar={([foto]) => void guardarFoto(aberta.foto, foto)}
          aoFechar={fechar}
        />
      )}
    </Pagina>
  )
}
