/*
 * Takes a proposal to a contract through a server call, driven by the single `fase` state: idle,
 * confirming, creating, then created or failed. The confirmation step stays mounted while the call
 * runs, so one component covers both the questions and the wait. What the person answered is held
 * in the parent component and outlives that step. A failure offers a retry, which goes back to the
 * confirmation rather than straight to the server.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { comPontoFinal, juntarClasses } from '@/data/texto/basico'
import { ditoAoAparecer } from '@/data/ui/avisos/Dito'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Proposta } from '../propostas/tipos'
import { ConfirmarContrato, type DecididoNaTela, type RespostasNaTela } from './ConfirmarContrato'

const gerarContratoDaProposta =
  noServidor<typeof import('./servidor/gerarContratoDaProposta.funcao')>('gerarContratoDaProposta')
export type ContratoCriado = Awaited<ReturnType<typeof gerarContratoDaProposta>>

/**
 * The contract exists only in `criado` and the message only in `falhou`, so the render cannot
 * reach for either one in a phase that lacks it.
 */
type Fase =
  | { nome: 'repouso' | 'confirmando' | 'criando' }
  | { nome: 'criado'; contrato: ContratoCriado }
  | { nome: 'falhou'; mensagem: string }

interface Props {
  proposta: Pick<Proposta, 'id'>
  /** Vale quando a proposta ainda não diz de que cliente é. */
  clienteIdDoLead?: string
  aoCriar?: (contrato: ContratoCriado) => void
  className?: string
}

/**
 * With numero "7", criouPosto true and the other two fields empty, this gives "Contrato criado —
 * 7, com o posto e as funções da proposta." An empty `continuaNoPosto` is filtered out before the
 * join, which leaves no trailing space.
 */
export const fraseDoContrato = ({ numero, criouPosto, jaExistia, continuaNoPosto }: ContratoCriado): string =>
  [
    `${jaExistia ? 'Este contrato já existia' : 'Contrato criado'} — ${numero}${criouPosto ? ', com o posto e as funções da proposta.' : '.'}`,
    continuaNoPosto && `Continua no posto ${comPontoFinal(continuaNoPosto)} Confira nele as funções.`,
  ]
    .filter(Boolean)
    .join(' ')

function Criado(contrato: ContratoCriado) {
  const { contratoId, numero } = contrato
  // Without an id the link still works: it opens the contracts page with no contract selected.
  const caminho = contratoId ? `/app/contratos?contrato=${encodeURIComponent(contratoId)}` : '/app/contratos'
  return (
    <p role="status">
      <span ref={ditoAoAparecer}>{fraseDoContrato(contrato)}</span>{' '}
      <LinkDeRota to={caminho}>Abrir contrato {numero}</LinkDeRota>
    </p>
  )
}

export function CriarContratoDaProposta({ proposta, clienteIdDoLead, aoCriar, className }: Props) {
  const [fase, setFase] = useState<Fase>({ nome: 'repouso' })
  // Aqui, e não na confirmação: quem tenta de novo não as escreve outra vez.
  const [respostas, setRespostas] = useState<RespostasNaTela>({})
  const confirmar = () => setFase({ nome: 'confirmando' })

  async function criar(decidido: DecididoNaTela) {
    setFase({ nome: 'criando' })
    try {
      // `decidido` is spread last, so a field in it would win over the two set here if the names
      // ever met.
      const contrato = await gerarContratoDaProposta({ propostaId: proposta.id, clienteIdDoLead, ...decidido })
      setFase({ nome: 'criado', contrato })
      aoCriar?.(contrato)
    } catch (erro) {
      const mensagem = mensagemDeErro(erro, 'criar o contrato', 'Não deu para criar o contrato. Tente de novo.')
      setFase({ nome: 'falhou', mensagem })
    }
  }

  // Read twice below: it keeps ConfirmarContrato on screen during the call and tells it that the
  // call is running.
  const criando = fase.nome === 'criando'
  return (
    <div data-sem-aviso className={juntarClasses('flex flex-col items-start gap-2 text-sm text-slate-700', className)}>
      {fase.nome === 'repouso' && <Botao onClick={confirmar}>Criar contrato</Botao>}
      {(fase.nome === 'confirmando' || criando) && (
        <ConfirmarContrato
          propostaId={proposta.id}
          clienteIdDoLead={clienteIdDoLead}
          respostas={respostas}
          aoResponder={setRespostas}
          criando={criando}
          aoConfirmar={criar}
          aoCancelar={() => setFase({ nome: 'repouso' })}
        />
      )}
      {fase.nome === 'criado' && <Criado {...fase.contrato} />}
      {fase.nome === 'falhou' && (
        <>
          <p role="alert" className="text-red-700">
            {fase.mensagem}
          </p>
          <Botao variante="secundario" onClick={confirmar}>
            Tentar de novo
          </Botao>
        </>
      )}
    </div>
  )
}
