/*
 * Shows who will receive the letter and sends it as a PDF once the user confirms. The recipients
 * come from two reads, the client and its contacts, which useDestino folds into one result that
 * decides the notice shown and whether the button works. Confirming builds the sheet from the
 * letter, turns it into a PDF and hands it to mandarCartaAoCliente, whose answer supplies the
 * masked address for the success sentence.
 */
import { useState } from 'react'
import { Link } from 'react-router'
import { destinoDoEnvio, nomeDoSetor } from '@/cadastro/clientes/contatosDoCliente'
import { useContatosDoCliente } from '@/cadastro/clientes/useContatosDosClientes'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { useDoc } from '@/data/leituras/ganchos'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { pdfParaEnvio } from '@/data/pdf/pdfParaEnvio'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import type { CartaDeApresentacao } from '../../tipos'
import { numeroDaCarta } from '../motivosDaCarta'
import { papelDaCarta } from '../papelDaCarta'
import { ENVIO_DAS_CARTAS } from './envioDasCartas'
import { mandarCartaAoCliente } from './mandarCartaAoCliente'

export interface CartaAMandar {
  carta: CartaDeApresentacao
  marca: MarcaDoPapel
}

/**
 * Messages thrown as an Error reach the user as written, such as the one for an empty PDF. An
 * empty message, a bare 'internal' or a thrown value that is not an Error gets the general
 * sentence instead.
 */
const fraseDaFalha = (erro: unknown): string => {
  const mensagem = erro instanceof Error ? erro.message.trim() : ''
  return mensagem && mensagem !== 'internal' ? mensagem : 'Não consegui mandar a carta.'
}

/** Para quem vai, lido agora; nulo enquanto não se sabe. */
function useDestino(clienteId: string) {
  const cliente = useDoc('clientes', clienteId)
  const contatos = useContatosDoCliente(clienteId)
  // Either read still running keeps the whole result pending, so a half-read client never yields a
  // list of recipients.
  const lendo = cliente.carregando || contatos.carregando
  // Lacking the right to read contacts is treated like a read error, which is why the notice
  // speaks of both.
  const naoLeu = !!cliente.erro || !!contatos.erro || !contatos.pode
  // Only a finished read without error can say the client is gone; otherwise a slow or refused
  // read would look like a deleted client.
  const sumiu = !lendo && !naoLeu && !cliente.data
  // The contacts live in their own document, so they are merged over the client before the
  // recipients are worked out. A client without a contacts document still goes through, with
  // contatosPorSetor undefined.
  const destino =
    lendo || naoLeu || !cliente.data
      ? null
      : destinoDoEnvio({ ...cliente.data, contatosPorSetor: contatos.documento?.contatosPorSetor }, ENVIO_DAS_CARTAS)
  return { lendo, naoLeu, sumiu, destino }
}

/**
 * The button needs at least one address, so it stays disabled while reading, after a failed read
 * and when the client is missing, since destino is null in those cases.
 */
export function JanelaEnviarAoCliente({ carta, marca, aoFechar }: CartaAMandar & { aoFechar: () => void }) {
  const { user } = useAuth()
  const { lendo, naoLeu, sumiu, destino } = useDestino(carta.clienteId)
  const [falha, setFalha] = useState('')
  const { gravar, gravando } = useGravacao({ frase: fraseDaFalha, mostrarErro: setFalha })
  const numero = numeroDaCarta(carta.numero)
  const { envioAoCliente: ultimo } = carta

  async function mandar() {
    // PDF building and sending share one gravar call, so the window stays busy through both and a
    // failure in either goes through fraseDaFalha.
    const feito = await gravar(async () => {
      const pdf = await pdfParaEnvio(papelDaCarta(carta, { marca }))
      const { paraMascarado } = await mandarCartaAoCliente({ cartaId: carta.id, pdf, uid: user?.uid })
      return `Carta nº ${numero} enviada ao cliente (${paraMascarado}).`
    })
    // Closes only on a truthy result; otherwise the window stays open, where falha can be read and
    // the sending tried again.
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      title={`Enviar a carta nº ${numero} ao cliente`}
      salvando={gravando}
      aoFechar={aoFechar}
      footer={
        <>
          <Botao variante="fantasma" disabled={gravando} onClick={aoFechar}>
            Voltar
          </Botao>
          <Botao disabled={gravando || !destino?.emails.length} onClick={() => void mandar()}>
            {gravando ? 'Mandando…' : 'Mandar a carta'}
          </Botao>
        </>
      }
    >
      <div className="flex flex-col gap-3 text-sm">
        <p>
          A carta de <b>{carta.pessoa.nome}</b> para o posto <b>{carta.destinatario.posto || '—'}</b> vai em PDF (uma
          via), pelo e-mail do RH da empresa.
        </p>
        {lendo && <p role="status">Conferindo para quem vai…</p>}
        {naoLeu && (
          <Aviso gravidade="impede">
            Não consegui ler quem recebe no cliente agora. Feche e abra de novo; se continuar, confira se você é Admin
            ou RH.
          </Aviso>
        )}
        {sumiu && (
          <Aviso gravidade="impede">O cliente desta carta não está mais no cadastro — não há para quem mandar.</Aviso>
        )}
        {destino && !destino.emails.length && (
          <Aviso gravidade="impede">
            {destino.motivo}{' '}
            <Link to="/app/clientes" className="underline">
              Abrir Clientes
            </Link>
          </Aviso>
        )}
        {!!destino?.emails.length && (
          <div className="rounded-lg border border-slate-200 p-3">
            <b>Vai para</b>
            {destino.porSetor.map(({ setor, emails }) => (
              <p key={setor}>
                {nomeDoSetor(setor)}: {emails.join(', ')}
              </p>
            ))}
          </div>
        )}
        {ultimo && (
          <p className="text-slate-600">
            Último envio: {dataHoraBrAs(ultimo.em)}
            {ultimo.porNome && `, por ${ultimo.porNome}`} —{' '}
            {ultimo.ok ? `saiu para ${ultimo.paraMascarado}` : `não saiu (${ultimo.erro || 'falha'})`}.
          </p>
        )}
        {falha && (
          <Aviso gravidade="impede" papel="alert">
            {falha}
          </Aviso>
        )}
      </div>
    </Janela>
  )
}
