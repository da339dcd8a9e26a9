/*
 * Collects the pieces of evidence asked of a signer, with one independent card for each. A card
 * moves from choosing to previewing to sending: a file or selfie becomes an accepted file held in
 * state, the person sees it, and sending builds the request and posts it through pedir. The card
 * does not mark itself as received; it clears its file and tells the parent, whose new vista
 * brings enviada. Errors that end the visit go up through aoSair, and the others stay on the card
 * as a message.
 */
import { Camera, CircleCheck, FileUp } from 'lucide-react'
import { type ChangeEvent, useRef, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Cartao } from '@/data/ui/pagina/Cartao'
import type { VistaDeQuemAssina } from '../../contratos'
import type { TipoDeEvidencia } from '../../tipos'
import { BotaoPrincipal, BotaoSecundario } from '../pecas/botoes'
import type { PedirNoLink } from '../pedirNoLink'
import { type ReacaoAoErro, reacaoAoErro } from '../reacaoAoErro'
import { CameraDaSelfie } from './CameraDaSelfie'
import { type ArquivoAceito, pedidoDeEvidencia, receberArquivoDeEvidencia } from './evidencia'

interface TextoDaProva {
  titulo: string
  ajuda: string
  botao: string
}

/**
 * Being a Record over TipoDeEvidencia, this table fails to compile if a new kind of evidence is
 * added without its texts.
 */
const TEXTOS: Readonly<Record<TipoDeEvidencia, TextoDaProva>> = {
  selfie: { titulo: 'Uma selfie', ajuda: 'Uma foto do seu rosto, tirada agora.', botao: 'Tirar a selfie' },
  documento: {
    titulo: 'Uma foto do seu documento',
    ajuda: 'RG ou CNH, frente e verso na mesma foto: abra o documento ou ponha os dois lados juntos.',
    botao: 'Fotografar o documento',
  },
  anexo: { titulo: 'Um arquivo', ajuda: 'Um PDF ou uma foto.', botao: 'Escolher o arquivo' },
}

interface Props {
  vista: VistaDeQuemAssina
  cor: string
  pedir: PedirNoLink
  aoEnviar: (tipo: TipoDeEvidencia) => void
  aoSair: (reacao: ReacaoAoErro) => void
}

/** As provas que quem enviou pediu, uma por cartão; a que já foi só se confirma. */
export const PassoDasProvas = ({ vista, ...resto }: Props) =>
  vista.eu.evidencias.map(({ tipo, enviada }) => (
    <Prova key={tipo} tipo={tipo} enviada={enviada} vista={vista} {...resto} />
  ))

function Prova({
  tipo,
  enviada,
  vista,
  cor,
  pedir,
  aoEnviar,
  aoSair,
}: Props & { tipo: TipoDeEvidencia; enviada: boolean }) {
  const { titulo, ajuda, botao } = TEXTOS[tipo]
  // The file input is hidden, so this ref is how the visible buttons open it.
  const campo = useRef<HTMLInputElement>(null)
  const [aceito, setAceito] = useState<ArquivoAceito | null>(null)
  const [ocupado, setOcupado] = useState(false)
  const [mensagem, setMensagem] = useState('')
  const [comCamera, setComCamera] = useState(false)

  // The place where the accepted file changes. It frees the old preview URL first, since an object
  // URL holds its bytes in memory until revoked. It also closes the camera, which is why
  // CameraDaSelfie can take it directly as aoTirar.
  function trocar(novo: ArquivoAceito | null) {
    if (aceito?.url) URL.revokeObjectURL(aceito.url)
    setAceito(novo)
    setComCamera(false)
  }

  async function receber({ target }: ChangeEvent<HTMLInputElement>) {
    const [arquivo] = target.files ?? []
    // O mesmo arquivo pode ser escolhido outra vez.
    target.value = ''
    // Cancelling the picker leaves no file, and whatever was accepted before stays on the card.
    if (!arquivo) return
    setOcupado(true)
    setMensagem('')
    // Failures to read or convert arrive here as a string rather than an exception, so ocupado is
    // released without a try block.
    const recebido = await receberArquivoDeEvidencia(tipo, arquivo)
    if (typeof recebido === 'string') setMensagem(recebido)
    else trocar(recebido)
    setOcupado(false)
  }

  async function enviar() {
    // The send button is rendered just while aceito is set, which is what the non-null assertion
    // relies on.
    const { dados, nome } = aceito!
    const { pedido, problema } = pedidoDeEvidencia({ sessao: vista.sessao, tipo, dados, nomeDoArquivo: nome })
    if (!pedido) return setMensagem(problema)
    setOcupado(true)
    setMensagem('')
    try {
      await pedir(pedido)
      // Reached after the server call succeeded. On failure the accepted file is kept, so the
      // person can send again without taking a new photo.
      trocar(null)
      aoEnviar(tipo)
    } catch (erro) {
      const reacao = reacaoAoErro(erro, navigator.onLine)
      // A dead link or a lost session cannot be solved on this card, so the parent takes over. The
      // finally block still runs after this return.
      if (reacao.tipo === 'link-morto' || reacao.tipo === 'sessao') return aoSair(reacao)
      setMensagem(reacao.texto)
    } finally {
      setOcupado(false)
    }
  }

  const escolher = () => campo.current?.click()
  // Retaking goes through here too; the earlier photo stays accepted until a new one replaces it.
  // For a selfie, the file input is the fallback, reached from the camera sheet.
  const comecar = () => (tipo === 'selfie' ? setComCamera(true) : escolher())
  const Icone = tipo === 'anexo' ? FileUp : Camera
  return (
    <Cartao className="flex flex-col gap-3">
      <div>
        <h2 className="font-semibold break-words">{(tipo === 'anexo' && vista.eu.anexoPedido) || titulo}</h2>
        <p className="text-slate-700">{ajuda}</p>
      </div>
      <input
        ref={campo}
        type="file"
        hidden
        aria-label={titulo}
        accept={tipo === 'anexo' ? 'application/pdf,image/jpeg,image/png' : 'image/*'}
        {...(tipo === 'selfie' && { capture: 'user' })}
        onChange={receber}
      />
      {mensagem && (
        <Aviso gravidade="impede" papel="alert" className="text-base!">
          {mensagem}
        </Aviso>
      )}
      {aceito ? (
        <>
          {aceito.url ? (
            <img src={aceito.url} alt={titulo} className="max-h-72 w-full rounded-md bg-slate-100 object-contain" />
          ) : (
            <p className="font-medium break-words">{aceito.nome}</p>
          )}
          <BotaoPrincipal cor={cor} ocupado={ocupado} onClick={enviar}>
            {ocupado ? 'Enviando…' : 'Enviar'}
          </BotaoPrincipal>
          <BotaoSecundario desligado={ocupado} onClick={comecar}>
            {tipo === 'anexo' ? 'Escolher outro' : 'Tirar de novo'}
          </BotaoSecundario>
        </>
      ) : enviada ? (
        <p className="flex items-center gap-2 font-semibold text-emerald-800">
          <CircleCheck aria-hidden size={22} className="shrink-0" />
          Recebido
        </p>
      ) : (
        <BotaoPrincipal cor={cor} ocupado={ocupado} onClick={comecar}>
          <Icone aria-hidden size={20} />
          {botao}
        </BotaoPrincipal>
      )}
      {comCamera && (
        <CameraDaSelfie
          cor={cor}
          aoTirar={trocar}
          aoEscolherArquivo={() => {
            // The sheet closes before the picker opens, so cancelling the picker returns the
            // person to the card.
            setComCamera(false)
            escolher()
          }}
          aoFechar={() => setComCamera(false)}
        />
      )}
    </Cartao>
  )
}
