/*
 * Lets the user talk to the bot on screen, running the same decision code with the settings being
 * edited. For a message, `enviar` builds the state with `estadoDoRobo`, asks `decidirAtendimento`
 * for the actions, lists them and stores what `roboDepois` says the bot now remembers. That memory
 * feeds the next message, so an open menu or the count of automatic replies carries over until
 * `recomecar`.
 */
import { useState } from 'react'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { CaixaDeEscrever } from '../../conversas/tela/CaixaDeEscrever'
import type { RoboNaConversa } from '../../tipos'
import { TextoDoWhatsApp } from '../TextoDoWhatsApp'
import type { ConfigDoAtendimentoWa } from './atendimento'
import { type AcaoDoRobo, decidirAtendimento } from './decidirAtendimento'
import { estadoDoRobo, roboDepois } from './roboNaConversa'

interface Vez {
  texto: string
  acoes: AcaoDoRobo[]
}

/**
 * Keyed by the action types themselves, so a type added to `AcaoDoRobo` does not compile until it
 * has a label here.
 */
const NOMES: Readonly<Record<AcaoDoRobo['tipo'], string>> = {
  silenciar: 'Não responde',
  responder: 'Responde',
  menu: 'Manda o menu',
  'marcar-saida': 'Deixa de mandar avisos',
  'desmarcar-saida': 'Volta a mandar avisos',
  'chamar-humano': 'Chama alguém da equipe',
  encaminhar: 'Encaminha ao setor',
}

const Acao = ({ acao }: { acao: AcaoDoRobo }) => (
  <li className="flex flex-col items-end gap-0.5">
    {'texto' in acao && <TextoDoWhatsApp>{acao.texto}</TextoDoWhatsApp>}
    <p className="text-right text-xs text-slate-600">
      {NOMES[acao.tipo]}: {acao.motivo}
    </p>
  </li>
)

/** O robô de verdade, com o que está na tela, e sem mandar nada. */
export function EnsaioDoRobo({ config }: { config: ConfigDoAtendimentoWa }) {
  const [texto, setTexto] = useState('')
  const [vezes, setVezes] = useState<Vez[]>([])
  const [robo, setRobo] = useState<RoboNaConversa>({})

  function enviar() {
    if (!texto.trim()) return
    // One instant serves the decision and the memory, so a menu opened now is dated with the time
    // it was decided.
    const agora = Date.now()
    // The first message has no conversation yet, which makes the bot treat it as a first contact.
    const conversa = vezes.length ? { status: 'aberta' as const, robo } : null
    // `ativa` is forced on, otherwise a bot still switched off would answer everything with
    // silence.
    const acoes = decidirAtendimento(texto, { ...config, ativa: true }, estadoDoRobo(conversa, texto, agora), agora)
    setVezes([...vezes, { texto, acoes }])
    setRobo(roboDepois(robo, acoes, new Date(agora).toISOString()))
    setTexto('')
  }
  // The memory is cleared along with the list; left behind, it would carry the old reply count and
  // menu time into the new rehearsal.
  function recomecar() {
    setVezes([])
    setRobo({})
  }

  return (
    <SecaoDaPagina className="self-start">
      <CabecalhoDoCartao
        apoio="Escreva como se fosse o cliente. Vale o que está na tela, mesmo sem salvar; nada é mandado."
        acoes={
          vezes.length > 0 && (
            <Botao variante="fantasma" onClick={recomecar}>
              Recomeçar
            </Botao>
          )
        }
      >
        Experimentar
      </CabecalhoDoCartao>
      <ol aria-label="Conversa de ensaio" className="flex max-h-[32rem] flex-col gap-3 overflow-y-auto">
        {vezes.map((vez, i) => (
          <li key={i} className="flex flex-col gap-2">
            <p className="max-w-[85%] self-start rounded-lg border border-slate-200 bg-white px-3 py-2 text-sm break-words">
              {vez.texto}
            </p>
            <ul className="flex flex-col gap-2 pl-8">
              {vez.acoes.map((acao, j) => (
                <Acao key={j} acao={acao} />
              ))}
            </ul>
          </li>
        ))}
      </ol>
      <div className="-mx-4 mt-3 -mb-4 sm:-mx-5 sm:-mb-5">
        <CaixaDeEscrever texto={texto} aoMudar={setTexto} aoEnviar={enviar} rotulo="Escreva como o cliente" />
      </div>
    </SecaoDaPagina>
  )
}
