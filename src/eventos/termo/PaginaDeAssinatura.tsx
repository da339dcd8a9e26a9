/*
 * Serves the public signing page that a link opens, for either the house or the company. The page
 * reads the term with the identifiers and token from the address, shows it for review, and sends
 * the signature through the same function, whose answer replaces the term on screen. Once that
 * term carries the signature of this side, the form gives way to the confirmation. A signature
 * that got no answer is kept, so that the same request can be repeated while the term still reads
 * the same.
 */
import { ninguemRespondeu } from '@nuvem/cliente/semResposta'
import { iguais } from '@nuvem/comum/consulta'
import { useEffect, useState } from 'react'
import { useParams } from 'react-router'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import { diaBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { PaginaDoLink } from '@/data/ui/pagina/PaginaDoLink'
import { mensagemDoLink } from '@/sessao/erros/frases'
import { pedirPeloLink } from '../links/pedirPeloLink'
import { CARGO_PADRAO_DO_EVENTO, dataHoraCurta, nomeCompleto, textoDaOrigemDaAssinatura } from './assinaturaDaEmpresa'
import { oQueLeuNo, type TermoDoEvento } from './dadosDoTermo'
import { abrirSuaVia } from './papelDoTermo'
import { RevisaoDoTermo } from './RevisaoDoTermo'

/**
 * The import is used only as a type and disappears when compiled, so the page gets the function's
 * types without loading its server code. The list names the fields taken from the link.
 */
const termoDoEvento = pedirPeloLink<typeof import('./servidor/termoDoEvento.funcao')>('termoDoEvento', [
  'orgId',
  'eventoId',
  'ponta',
  'token',
])

interface Assinatura {
  nome: string
  cargo: string
  rubrica: string
}

interface PropsDoFormulario {
  ponta: 'casa' | 'empresa'
  /** A que se mandou para este mesmo termo, e ninguém respondeu. */
  semResposta: Assinatura | null
  aoAssinar: (assinatura: Assinatura) => Promise<void>
}

/**
 * Asks for name and role, then for the drawing. The caller passes semResposta only while it still
 * matches the term on screen.
 */
function QuemAssina({ ponta, semResposta, aoAssinar }: PropsDoFormulario) {
  const [nome, setNome] = useState('')
  // The company side starts with the usual role filled in, and the house side starts blank. This
  // is an initial value, so the signer can change or clear it.
  const [cargo, setCargo] = useState(ponta === 'empresa' ? CARGO_PADRAO_DO_EVENTO : '')
  const [desenhando, setDesenhando] = useState(false)
  const [repetindo, setRepetindo] = useState(false)
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    nome: !nomeCompleto(nome) && 'Escreva nome e sobrenome.',
  }))

  async function seguir() {
    // A name such as "Ana" stops here with its message, before the pad opens or anything is sent.
    if (cobrarErros()) return
    // Com outro desenho seria outro pedido, e o link que já serviu recusava-o.
    if (semResposta?.nome !== nome || semResposta.cargo !== cargo) return setDesenhando(true)
    // Reached only when name and role equal those of the unanswered attempt, so its saved drawing
    // is sent again without opening the pad. With no such attempt the name compared is undefined,
    // which differs from any text, and the pad opens instead.
    setRepetindo(true)
    await aoAssinar(semResposta)
    setRepetindo(false)
  }

  return (
    <div className="flex flex-col gap-4">
      <CampoForm label="Seu nome completo" required error={erros.nome}>
        <CampoTexto autoComplete="name" maxLength={160} value={nome} aoMudar={setNome} />
      </CampoForm>
      <CampoForm label="Cargo">
        <CampoTexto autoComplete="organization-title" maxLength={160} value={cargo} aoMudar={setCargo} />
      </CampoForm>
      <Botao className="min-h-12" disabled={repetindo} onClick={() => void seguir()}>
        Conferi, quero assinar
      </Botao>
      {desenhando && (
        <AssinaturaPad
          titulo={nome}
          subtitulo={cargo || undefined}
          confirmarLabel="Confirmar assinatura ✔"
          aoCancelar={() => setDesenhando(false)}
          aoConfirmar={async rubrica => {
            // The parent's assinar catches a failed request itself, so the pad closes after a
            // failure too, and the message becomes visible on the page.
            await aoAssinar({ nome, cargo, rubrica })
            setDesenhando(false)
          }}
        />
      )}
    </div>
  )
}

const TEXTOS = {
  casa: {
    titulo: 'Termo de execução de serviço',
    abertura: 'Confira quem trabalhou e em que horários. A sua assinatura confirma o serviço prestado.',
  },
  empresa: {
    titulo: 'Assinatura da empresa no termo',
    abertura: 'Você assina este termo como responsável pela empresa que prestou o serviço.',
  },
}

/**
 * Confirms the signature of this side and renders nothing if there is none. Only the house is
 * offered its own copy.
 */
function Assinado({
  termo,
  ponta,
  aoFalhar,
}: {
  termo: TermoDoEvento
  ponta: 'casa' | 'empresa'
  /**
   * Receives the message from abrirSuaVia. When the copy opens without one, an empty text arrives
   * and clears any earlier error.
   */
  aoFalhar: (e: string) => void
}) {
  const assinatura = ponta === 'casa' ? termo.assinaturaLocal : termo.assinaturaEmpresa
  if (!assinatura) return null
  // The house's signature has no origem key and gives an empty text here, which the filter drops
  // from the line.
  const como = 'origem' in assinatura ? textoDaOrigemDaAssinatura(assinatura.origem) : ''
  return (
    <Aviso
      gravidade="certo"
      papel="status"
      acoes={
        ponta === 'casa' && (
          <Botao variante="secundario" onClick={() => aoFalhar(abrirSuaVia(termo) ?? '')}>
            Abrir a sua via
          </Botao>
        )
      }
    >
      <p className="font-medium">Termo assinado ✔</p>
      <p>{[assinatura.nome, dataHoraCurta(assinatura.em), como].filter(Boolean).join(' · ')}</p>
    </Aviso>
  )
}

function PaginaDeAssinatura({ ponta }: { ponta: 'casa' | 'empresa' }) {
  const { orgId = '', eventoId = '', token = '' } = useParams()
  const [termo, setTermo] = useState<TermoDoEvento | null>(null)
  // The attempt is kept together with what the signer had read, because name and role alone cannot
  // tell whether the term has changed since.
  const [semResposta, setSemResposta] = useState<(Assinatura & { visto: ReturnType<typeof oQueLeuNo> }) | null>(null)
  const [erro, setErro] = useState('')
  // Reads the term when the page opens and again if any part of the address changes. No signature
  // is sent here, so this call only reads.
  useEffect(() => {
    termoDoEvento({ orgId, eventoId, token, ponta }).then(setTermo, falha => setErro(mensagemDoLink(falha)))
  }, [orgId, eventoId, token, ponta])

  async function assinar({ nome, cargo, rubrica }: Assinatura, lido: TermoDoEvento) {
    setErro('')
    // The hash and the total come from the term the signer had on screen, so the server can
    // compare them with the current ones.
    const assinatura = { nome, cargo, rubrica, visto: oQueLeuNo(lido) }
    try {
      setTermo(await termoDoEvento({ orgId, eventoId, token, ponta, assinatura }))
    } catch (falha) {
      setErro(mensagemDoLink(falha))
      // Only silence keeps the attempt for repeating. An answered refusal clears it, so the next
      // try needs a new drawing.
      setSemResposta(ninguemRespondeu(falha) ? assinatura : null)
      // Recusada, pode ter sido porque a noite mudou: mostra-se como está agora.
      await termoDoEvento({ orgId, eventoId, token, ponta }).then(setTermo, () => {})
    }
  }

  const { titulo, abertura } = TEXTOS[ponta]
  // Undefined while the term loads and null when unsigned. The form therefore also waits for
  // termo, or it would appear before there was anything to review.
  const assinatura = ponta === 'casa' ? termo?.assinaturaLocal : termo?.assinaturaEmpresa
  // An unanswered attempt reaches the form only if hash and total are still equal. If the total
  // went from 120000 to 150000 centavos, null is passed and the signer has to draw again.
  return (
    <PaginaDoLink
      marca={termo && { nome: termo.emissora.nome }}
      titulo={titulo}
      apoio={termo && [termo.localNome, termo.nomeEvento, diaBr(termo.data)].filter(Boolean).join(' · ')}
    >
      {!termo && !erro && <Esqueleto linhas={6} />}
      {termo && assinatura && <Assinado termo={termo} ponta={ponta} aoFalhar={setErro} />}
      {termo && !assinatura && <p className="text-sm text-slate-700">{abertura}</p>}
      {termo && <RevisaoDoTermo {...termo} />}
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {erro}
        </Aviso>
      )}
      {termo && !assinatura && (
        <QuemAssina
          ponta={ponta}
          semResposta={semResposta && iguais(semResposta.visto, oQueLeuNo(termo)) ? semResposta : null}
          aoAssinar={dados => assinar(dados, termo)}
        />
      )}
    </PaginaDoLink>
  )
}

export const AssinarTermoPage = () => <PaginaDeAssinatura ponta="casa" />
export const AssinarEmpresaPage = () => <PaginaDeAssinatura ponta="empresa" />
