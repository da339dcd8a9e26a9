/*
 * Drives a signing link through its screens: the code, the signing itself and the finished
 * document. useLinkDeAssinatura holds the state of the link, and the page picks one screen from it
 * and hands that screen the callbacks that move the state on. A failure replaces everything, and a
 * loading text stands in until the opening data arrive. The page itself remembers only whether
 * someone with a finished document asked for a new code.
 */
import { useEffect, useState } from 'react'
import { useParams } from 'react-router'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import type { VistaDeQuemAssina } from '../contratos'
import { Carregando } from './pecas/botoes'
import { MolduraPublica } from './pecas/MolduraPublica'
import type { ReacaoAoErro } from './reacaoAoErro'
import { TelaDeAssinar } from './TelaDeAssinar'
import { TelaDeConcluido } from './TelaDeConcluido'
import { TelaDoCodigo } from './TelaDoCodigo'
import { useLinkDeAssinatura } from './useLinkDeAssinatura'

/** O documento de quem recebeu um link para assinar, sem conta no sistema. */
export function AssinaturaPublicaPage() {
  const { orgId = '', token = '' } = useParams()
  // The key remounts the page when the organisation or token changes, so no state of one link
  // survives into another.
  return <PaginaDoLink key={`${orgId}/${token}`} orgId={orgId} token={token} />
}

function PaginaDoLink({ orgId, token }: { orgId: string; token: string }) {
  const link = useLinkDeAssinatura({ orgId, token })
  const { abrir, validar, pronto, rascunho, falha, pedir } = link
  // Set when the finished screen asks for a code; it holds that screen back although pronto is
  // still there.
  const [querBaixar, setQuerBaixar] = useState(false)

  useEffect(() => {
    if (abrir) document.title = abrir.titulo
  }, [abrir])

  // A finished document wins unless querBaixar is set. Signing needs both validar and rascunho,
  // which is what makes the non-null assertions further down hold; otherwise the code is asked
  // for.
  const tela = pronto && !querBaixar ? 'concluido' : validar && rascunho ? 'assinar' : 'codigo'
  // biome-ignore lint/correctness/useExhaustiveDependencies: cada tela começa pelo alto
  useEffect(() => window.scrollTo(0, 0), [tela])

  // Tested before abrir, because a failure while opening leaves abrir empty and would otherwise
  // show the loading text. A dead link gets a milder notice with no retry button.
  if (falha)
    return (
      <MolduraPublica>
        <Aviso
          gravidade={falha.tipo === 'link-morto' ? 'info' : 'impede'}
          papel="alert"
          className="text-base!"
          acoes={
            falha.tipo !== 'link-morto' && (
              <Botao variante="secundario" onClick={link.tentarDeNovo}>
                Tentar de novo
              </Botao>
            )
          }
        >
          {falha.texto}
        </Aviso>
      </MolduraPublica>
    )
  if (!abrir)
    return (
      <MolduraPublica>
        <Carregando texto="Abrindo…" />
      </MolduraPublica>
    )

  const { empresa, titulo } = abrir

  function aoConfirmar(vista: VistaDeQuemAssina) {
    // Without this reset, a confirmed code would not lead back to the finished screen.
    setQuerBaixar(false)
    link.aoConfirmar(vista)
  }
  // An expired session goes to aoVencer; every other reaction ends in aoMorrer.
  const aoSair = (reacao: ReacaoAoErro) => (reacao.tipo === 'sessao' ? link.aoVencer() : link.aoMorrer(reacao))

  return (
    <MolduraPublica cor={empresa.cor} logo={empresa.logo} empresa={empresa.nome} selo>
      {tela === 'concluido' ? (
        <TelaDeConcluido
          orgId={orgId}
          token={token}
          cor={empresa.cor}
          pronto={pronto!}
          sessao={validar && Date.parse(validar.sessaoExpiraEm) > Date.now() ? validar.sessao : null}
          titulo={titulo}
          aoPedirCodigo={() => setQuerBaixar(true)}
        />
      ) : tela === 'assinar' ? (
        <TelaDeAssinar
          link={{ orgId, token }}
          abrir={abrir}
          vista={validar!}
          rascunho={rascunho!}
          aoMudar={link.aoMudarRascunho}
          aoMudarVista={link.aoMudarVista}
          pedir={pedir}
          aoResponder={link.aoResponder}
          aoSair={aoSair}
          aoVencer={link.aoVencer}
        />
      ) : (
        <TelaDoCodigo
          vista={abrir}
          pedir={pedir}
          deVolta={!!rascunho}
          aoConfirmar={aoConfirmar}
          aoMorrer={link.aoMorrer}
        />
      )}
    </MolduraPublica>
  )
}
