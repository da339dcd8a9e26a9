/*
 * Gives the office its two ways into the connection: a code to type into the program, and a QR
 * that links the chip's number. Both come from chamarAcaoDoConector and live only in component
 * state, so they are gone once the component unmounts. The code is fetched once per click and
 * checked against a clock, while the QR is asked for again and again as long as its inner
 * component is mounted.
 */
import { useEffect, useState } from 'react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { CodigoQr } from '@/data/qr/CodigoQr'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { chamarAcaoDoConector } from './chamarAcaoDoConector'

/** O código que se digita no programa. Aparece uma vez, e vale por poucos minutos. */
export function CodigoDePareamento() {
  const [dado, setDado] = useState<{ codigo: string; venceEm: string } | null>(null)
  const { gravar, gravando } = useGravacao()
  // With no code yet, the date cannot be read and parses to NaN. Any comparison with NaN is false,
  // so "no code" never counts as expired.
  const vencido = useAgora(5_000) > Date.parse(dado?.venceEm ?? '')
  const gerar = () =>
    gravar(async () => {
      // State changes only after the server answers. If the call fails, the previous code and its
      // expiry stay on screen.
      setDado(await chamarAcaoDoConector('parear', {}))
      return ''
    }, 'gerar o código')
  return (
    <div className="flex flex-wrap items-center gap-3">
      {dado && !vencido && (
        <output className="rounded-md border border-slate-300 bg-slate-50 px-3 py-1.5 font-mono text-lg font-semibold text-slate-900">
          {dado.codigo}
        </output>
      )}
      <Botao variante={dado ? 'secundario' : 'primario'} disabled={gravando} onClick={gerar}>
        {dado ? 'Gerar outro código' : 'Gerar código'}
      </Botao>
      {dado && (
        <span className="text-xs text-slate-600">
          {vencido ? 'O código venceu.' : `Vale até as ${horaDoInstante(dado.venceEm)}, e uma vez só.`}
        </span>
      )}
    </div>
  )
}

const PERGUNTAR_A_CADA_MS = 4_000

/** O QR muda sozinho: pergunta-se por ele enquanto está à vista. */
function QrAoVivo() {
  const [lido, setLido] = useState<{ qr: string | null; erro?: string } | null>(null)
  useEffect(() => {
    // Guards against answers that arrive after unmount: the cleanup sets it to false, and a
    // request still in flight is then ignored.
    let aberto = true
    const perguntar = () =>
      chamarAcaoDoConector('qr', {}).then(
        dado => aberto && setLido(dado),
        erro => aberto && setLido({ qr: null, erro: mensagemDeErro(erro) }),
      )
    // setInterval waits a full period before its first call, so without this line the first QR
    // would take four seconds more.
    perguntar()
    const relogio = setInterval(perguntar, PERGUNTAR_A_CADA_MS)
    return () => {
      aberto = false
      clearInterval(relogio)
    }
  }, [])
  // A failure stores a null qr together with the message, so this test must come before the
  // waiting text. Polling goes on, and the next good answer replaces the whole object and clears
  // the error.
  if (lido?.erro) return <p className="text-red-700">{lido.erro}</p>
  if (!lido?.qr) return <p className="text-slate-600">Esperando o programa mostrar o QR…</p>
  return <CodigoQr texto={lido.qr} rotulo="QR para ligar o número do chip" tamanho={224} />
}

export function QrDoNumero() {
  // Starts hidden, so no QR is requested until the person asks to see it.
  const [aVista, setAVista] = useState(false)
  return (
    <div className="flex flex-col items-start gap-3">
      <p>
        No celular do chip, abra o WhatsApp, toque em <strong>Aparelhos conectados</strong> e leia o QR. Não o mostre a
        ninguém: quem o lê fica com a conta inteira.
      </p>
      <Botao variante="secundario" onClick={() => setAVista(!aVista)}>
        {aVista ? 'Esconder o QR' : 'Mostrar o QR'}
      </Botao>
      {aVista && <QrAoVivo />}
    </div>
  )
}
