/*
 * Renders the page a client reaches through the proposal link, reading organisation, proposal and
 * token from the route and sending them with every server call. The server's answer replaces
 * `proposta` each time, after the first read as after a reply, so the screen follows the state the
 * server returned. Reading times are sent through a separate handle to the same function. People
 * from the selling organisation see the same page without being counted as the client.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { CalendarClock, MapPin, Users, Wallet } from 'lucide-react'
import { type ReactNode, useCallback, useEffect, useState } from 'react'
import { useParams } from 'react-router'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { PaginaDoLink } from '@/data/ui/pagina/PaginaDoLink'
import { useAuth } from '@/sessao/contexto'
import { mensagemDoLink } from '@/sessao/erros/frases'
import { ApresentacaoNoLink } from './ApresentacaoNoLink'
import { type RespostaAProposta, RespostaDoCliente } from './RespostaDoCliente'

const propostaPublica = noServidor<typeof import('./servidor/propostaPublica.funcao')>('propostaPublica')
// O último relato sai quando a pessoa já fecha a página.
const contarLeitura = noServidor<typeof import('./servidor/propostaPublica.funcao')>('propostaPublica', {
  aoFechar: true,
})

/**
 * Derived from the server function, so a change in what it returns shows up as a type error here
 * and in the reply form.
 */
export type PropostaNoLink = Awaited<ReturnType<typeof propostaPublica>>

interface PropsDoCartao {
  rotulo: string
  valor: ReactNode
  icone: ReactNode
}

const CartaoDeResumo = ({ rotulo, valor, icone }: PropsDoCartao) => (
  <div className="rounded-lg border border-slate-200 p-3">
    <dt className="flex items-center gap-1.5 text-xs font-medium text-slate-600 uppercase">
      {icone}
      {rotulo}
    </dt>
    <dd className="mt-1 font-semibold text-slate-900 tabular-nums">{valor}</dd>
  </div>
)

/**
 * `local` is the one optional card: with an empty value it is left out instead of showing a blank.
 */
const Resumo = ({ totalMensalCentavos, pessoas, local, validaAte }: PropostaNoLink) => (
  <dl className="grid grid-cols-2 gap-3 lg:grid-cols-4">
    <CartaoDeResumo
      rotulo="Por mês"
      valor={formatarCentavos(totalMensalCentavos)}
      icone={<Wallet aria-hidden size={14} />}
    />
    <CartaoDeResumo
      rotulo="Equipe"
      valor={pluralizar(pessoas, 'pessoa', 'pessoas')}
      icone={<Users aria-hidden size={14} />}
    />
    {local && <CartaoDeResumo rotulo="Local" valor={local} icone={<MapPin aria-hidden size={14} />} />}
    <CartaoDeResumo rotulo="Válida até" valor={diaBr(validaAte)} icone={<CalendarClock aria-hidden size={14} />} />
  </dl>
)

export function PropostaPublicaPage() {
  // A missing route parameter becomes an empty string, so the types stay plain and the server
  // decides about the link.
  const { orgId = '', propostaId = '', token = '' } = useParams()
  const { ator, carregando } = useAuth()
  // Quem a vendeu abre o mesmo link, e isso não é o cliente a lê-la. O cliente também pode ter conta aqui, no portal dele.
  const ehDaCasa = ator?.orgId === orgId && ator.role !== 'Cliente'
  const [proposta, setProposta] = useState<PropostaNoLink | null>(null)
  const [erro, setErro] = useState('')

  // Its identity changes only with the route parameters, which is what makes the effect below read
  // again when the address changes and not on every render.
  const ler = useCallback(
    (acao: 'abrir' | 'ver') => propostaPublica({ orgId, propostaId, token, acao }).then(setProposta),
    [orgId, propostaId, token],
  )
  // Waits for the session to load. Before that `ator` is not settled, and someone from the house
  // would be sent as `abrir`, the action meant for the client.
  useEffect(() => {
    if (!carregando) ler(ehDaCasa ? 'ver' : 'abrir').catch(falha => setErro(mensagemDoLink(falha)))
  }, [ler, carregando, ehDaCasa])

  async function responder(resposta: RespostaAProposta) {
    setErro('')
    // Present by the time this runs, because the reply form is rendered only with a proposal. The
    // send time goes along so that the server can tell which version the person was answering.
    const { enviadaEm } = proposta!
    // The rejection is handled here, so the promise resolves even on failure and the form can
    // enable its buttons again. The fresh read comes before the message, and if that read fails
    // too its error is dropped in favour of the original one.
    await propostaPublica({ orgId, propostaId, token, enviadaEm, ...resposta }).then(setProposta, async falha => {
      // O que impediu pode ter mudado a proposta: mostra-se como ela está agora. Sem rede, fica o que a pessoa escreveu.
      await ler('ver').catch(() => {})
      setErro(mensagemDoLink(falha))
    })
  }

  // An error does not hide a loaded proposal: both are shown. The presentation is keyed by
  // `enviadaEm`, so a newer send mounts it afresh instead of carrying on with the old one. For
  // people from the house, `enviar` resolves to true without calling the server.
  return (
    <PaginaDoLink
      larga={!!proposta}
      marca={proposta && { nome: proposta.empresaNome }}
      titulo={proposta ? `Proposta ${proposta.numero}` : 'Proposta'}
      apoio={proposta && `Para ${proposta.clienteNome}`}
    >
      {!proposta && !erro && <Esqueleto linhas={6} />}
      {proposta && (
        <>
          <Resumo {...proposta} />
          <ApresentacaoNoLink
            key={proposta.enviadaEm}
            orgId={orgId}
            propostaId={propostaId}
            token={token}
            enviar={async relato => ehDaCasa || contarLeitura({ orgId, propostaId, token, acao: 'leitura', ...relato })}
          />
        </>
      )}
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {erro}
        </Aviso>
      )}
      {proposta && <RespostaDoCliente proposta={proposta} responder={responder} />}
    </PaginaDoLink>
  )
}
