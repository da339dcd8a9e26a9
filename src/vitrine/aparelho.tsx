/*
 * Demonstrates the pieces that touch the device or run for a long time: code readers, attachments,
 * writes without a connection and a cancellable calculation. The exported section lays the cards
 * out and owns the state of the readers, while the three helper components each own the state of
 * one card. Nothing here reaches a server: writes are promises made on the spot, and the long job
 * only waits on timers.
 */
import { useState } from 'react'
import { LeitorContinuo } from '@/data/aparelho/LeitorContinuo'
import { LeitorQR } from '@/data/aparelho/LeitorQR'
import { BotaoDoAnexo } from '@/data/arquivos/BotaoDoAnexo'
import { CampoDeAnexo } from '@/data/arquivos/CampoDeAnexo'
import { VisualizadorDeAnexo } from '@/data/arquivos/VisualizadorDeAnexo'
import { AvisoDaFilaOffline } from '@/data/offline/AvisoDaFilaOffline'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { CodigoQr } from '@/data/qr/CodigoQr'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import { emFatias } from '@/data/trabalho/emFatias'
import { useTrabalhoLongo } from '@/data/trabalho/useTrabalhoLongo'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'

/**
 * Root-relative path used as the already stored attachment: the second field, two of the buttons
 * and the viewer all point to it, so no upload is needed to try them.
 */
const IMAGEM = '/icones/icone-512.png'

/**
 * The first field is controlled and keeps the picked File in memory only; the second starts from a
 * stored URL and its handler ignores the choice. The five buttons differ only in their props: with
 * a URL, the same in compact form, with a way to attach, while sending, and with nothing at all.
 */
function Anexos() {
  const [novo, setNovo] = useState<File | null>(null)
  // Holds the URL being viewed, not a boolean. The viewer stays mounted and is driven by this
  // value alone; closing it puts the starting value back.
  const [vendo, setVendo] = useState('')
  return (
    <Cartao>
      <CartaoTitulo>Anexos</CartaoTitulo>
      <div className="flex flex-col gap-3">
        <CampoDeAnexo arquivoNovo={novo} aoEscolher={setNovo} />
        <CampoDeAnexo urlAtual={IMAGEM} aoEscolher={() => {}} />
        <div className="flex flex-wrap items-center gap-3">
          <BotaoDoAnexo url={IMAGEM} aoVer={() => setVendo(IMAGEM)} />
          <BotaoDoAnexo compacto url={IMAGEM} aoVer={() => setVendo(IMAGEM)} />
          <BotaoDoAnexo aoAnexar={() => {}} />
          <BotaoDoAnexo enviando />
          <BotaoDoAnexo />
        </div>
      </div>
      <VisualizadorDeAnexo url={vendo} aoFechar={() => setVendo('')} />
    </Cartao>
  )
}

function Fila() {
  // Both buttons go through here and differ only in the promise they hand over. One never settles,
  // which imitates a write still waiting for a connection; the other is already rejected, which
  // imitates a refusal by the server. The promises are created inside the click handlers, so each
  // click makes a new write. The void discards the result, since nothing here waits for the
  // outcome.
  const gravar = (gravacao: Promise<unknown>, rotulo: string) => void gravarComPendencia(gravacao, undefined, rotulo)
  return (
    <Cartao>
      <CartaoTitulo>Gravações sem sinal</CartaoTitulo>
      <div className="flex flex-wrap gap-2">
        <Botao variante="secundario" onClick={() => gravar(new Promise(() => {}), 'Checklist "Ronda noturna"')}>
          Gravar sem internet
        </Botao>
        <Botao
          variante="secundario"
          onClick={() =>
            gravar(Promise.reject(new Error('Seu acesso não permite gravar isto.')), 'Rádio 014: entregar')
          }
        >
          Gravar e ser recusado
        </Botao>
      </div>
      <AvisoDaFilaOffline />
    </Cartao>
  )
}

function TrabalhoLongo() {
  // andamento decides which control shows: the start button is rendered only while it is falsy, so
  // a second run can't be started from this card during the first. rodar supplies the acompanhar
  // callback, which is passed straight on to emFatias to report progress.
  const { andamento, rodar, parar } = useTrabalhoLongo()
  // Each item costs a timer of at least 4 ms. Run one after another, 1,200 items would take at
  // least 4.8 s, long enough to watch the bar and to stop it. The array holds only undefined
  // values, because the work ignores its input.
  const demorar = () => new Promise(pronto => setTimeout(pronto, 4))
  return (
    <Cartao>
      <CartaoTitulo>Um trabalho longo</CartaoTitulo>
      <BarraDeAndamento rotulo="Calculando a folha" andamento={andamento} aoParar={parar} />
      {!andamento && (
        <Botao
          variante="secundario"
          onClick={() => rodar(acompanhar => emFatias(Array.from({ length: 1_200 }), demorar, acompanhar))}
        >
          Calcular 1.200 pessoas
        </Botao>
      )}
    </Cartao>
  )
}

export function SecaoDoAparelho() {
  const notify = useToast()
  // Mounts the single reader only while true, so each opening starts with a fresh one. The
  // continuous reader above it stays mounted all the time.
  const [lendoUm, setLendoUm] = useState(false)
  const [lidos, setLidos] = useState<string[]>([])
  // Puts the newest code first and keeps repeats. The list key is lidos.length - i, counted from
  // the oldest entry: with three codes the keys run 3, 2, 1, and a fourth gets key 4 while the
  // others keep theirs. Using the index itself would shift every key on each read, and using the
  // code would clash on repeats.
  const anotar = (codigo: string) => setLidos([codigo, ...lidos])
  return (
    <div className="grid items-start gap-4 lg:grid-cols-2">
      <Cartao>
        <CartaoTitulo
          acoes={
            <Botao variante="escritorio" onClick={() => setLendoUm(true)}>
              Ler um QR só
            </Botao>
          }
        >
          Leitor de códigos
        </CartaoTitulo>
        <LeitorContinuo aoLer={anotar} />
        <ol className="mt-3 text-sm text-slate-600">
          {lidos.map((codigo, i) => (
            <li key={lidos.length - i}>{codigo}</li>
          ))}
        </ol>
        {lendoUm && (
          <LeitorQR
            aoLer={texto => {
              // Unmounts the reader on the first result, which is what makes this one a single
              // read; the text then appears in a toast and isn't added to the list.
              setLendoUm(false)
              notify(`Lido: ${texto}`)
            }}
            aoFechar={() => setLendoUm(false)}
          />
        )}
      </Cartao>
      <div className="flex flex-col gap-4">
        <Anexos />
        <Fila />
        <TrabalhoLongo />
        <Cartao>
          <CartaoTitulo>Um código QR</CartaoTitulo>
          <CodigoQr texto="Guarita da entrada" rotulo="Código da guarita" />
        </Cartao>
      </div>
    </div>
  )
}
