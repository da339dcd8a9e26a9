/*
 * Takes the person back from the cloud provider and finishes the signature. One effect reads the
 * answer from the address, cleans the address, takes the note stored before leaving and asks the
 * server to conclude. Success marks the stored session and returns to the document; failure fills
 * falha, whose text replaces the loading message.
 */
import { useEffect, useRef, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { BotaoPrincipal, Carregando } from '../assinar/pecas/botoes'
import { MolduraPublica } from '../assinar/pecas/MolduraPublica'
import { pedirPeloLink } from '../assinar/pedirNoLink'
import { reacaoAoErro } from '../assinar/reacaoAoErro'
import { chaveDaSessaoGuardada } from '../assinar/sessaoGuardada'
import { tirarVolta, type VoltaDaNuvem } from './voltaDaNuvem'

const SEM_DOCUMENTO =
  'Não achei o documento de onde você saiu nesta aba. Abra de novo o link que você recebeu e assine por lá.'
const NAO_CONCLUIU =
  'A assinatura no provedor do certificado não foi concluída (você cancelou ou o provedor recusou). Volte ao documento e tente de novo.'

/**
 * Both parts are encoded so that a slash or question mark in them cannot change the route.
 */
const enderecoDoDocumento = ({ orgId, token }: VoltaDaNuvem) =>
  `/assinatura/${encodeURIComponent(orgId)}/${encodeURIComponent(token)}`

/** A página de quem assina lê daqui que a assinatura digital já está feita. */
function marcarNaSessao({ orgId, token }: VoltaDaNuvem, titular: string): void {
  try {
    const chave = chaveDaSessaoGuardada(orgId, token)
    const guardada = JSON.parse(sessionStorage.getItem(chave) ?? 'null')
    // With nothing stored, 'null' parses to null and the function ends here; it never creates a
    // session.
    if (!guardada?.abrir) return
    guardada.abrir.assinaturaDigital = { titular, como: 'certificado-nuvem' }
    sessionStorage.setItem(chave, JSON.stringify(guardada))
  } catch {
    // O servidor diz o mesmo quando o código for confirmado outra vez.
  }
}

/** Para onde o provedor do certificado em nuvem devolve quem foi assinar. */
export function RetornoDoCertificado() {
  // StrictMode runs effects twice on mount in development. The ref outlasts both runs, so the
  // second does not read an address already stripped of its query.
  const jaVeio = useRef(false)
  const [falha, setFalha] = useState<{ texto: string; volta?: string } | null>(null)

  useEffect(() => {
    if (jaVeio.current) return
    jaVeio.current = true
    const consulta = new URLSearchParams(window.location.search)
    const [code, state, error] = ['code', 'state', 'error'].map(nome => consulta.get(nome))
    try {
      // O código do provedor não fica no endereço nem no histórico.
      window.history.replaceState(window.history.state, '', window.location.pathname)
    } catch {}
    const nota = tirarVolta()
    // Without the note neither the document nor the session is known, so there is no volta and no
    // button back.
    if (!nota) return setFalha({ texto: SEM_DOCUMENTO })
    const volta = enderecoDoDocumento(nota)
    if (error || !code || !state) return setFalha({ texto: NAO_CONCLUIU, volta })
    pedirPeloLink(nota)({ acao: 'digitalNuvemConcluir', sessao: nota.sessao, code, state }).then(
      ({ titular }) => {
        // Has to come before the navigation, because the document page reads the mark when it
        // loads. Using replace also keeps this page out of the Back button's path.
        marcarNaSessao(nota, titular)
        window.location.replace(volta)
      },
      erro => setFalha({ texto: reacaoAoErro(erro, navigator.onLine).texto, volta }),
    )
  }, [])

  return (
    <MolduraPublica>
      {falha ? (
        <Cartao className="flex flex-col gap-4">
          <Aviso gravidade="impede" papel="alert" className="text-base!">
            {falha.texto}
          </Aviso>
          {falha.volta && (
            <BotaoPrincipal onClick={() => window.location.replace(falha.volta!)}>Voltar ao documento</BotaoPrincipal>
          )}
        </Cartao>
      ) : (
        <Carregando texto="Conferindo a sua assinatura com certificado…" />
      )}
    </MolduraPublica>
  )
}
