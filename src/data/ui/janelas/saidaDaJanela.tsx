import { createContext, type SyntheticEvent, useEffect, useState } from 'react'
import { useSegurarODia } from '../../calendario/useHoje'
import { temServidor } from '../../offline/useTemServidor'
import { Confirmacao, type PedidoDeConfirmacao, SAIR_SEM_SALVAR } from './Confirmacao'
import {
  CamposDigitados,
  ehEdicaoDoUsuario,
  esquecerJanela,
  type Ida,
  largarEspera,
  marcarJanelaAlterada,
} from './edicoes'

export interface Edicao {
  /** Se há o que salvar, quando a tela o sabe; sem isto, vale o que se digitou. */
  alterada?: boolean
  /** A janela espera a gravação: fechada no meio, diria que nada foi salvo, e o que se digitou subiria depois. */
  salvando?: boolean
  /** O que se pergunta a quem sai, quando o que se perde não é o que se digitou. */
  perguntaAoSair?: PedidoDeConfirmacao
}

/** A espera pela internet pode durar horas, e não prende ninguém na janela. */
export const SAIR_SEM_ESPERAR: PedidoDeConfirmacao = {
  titulo: 'Fechar sem esperar a internet?',
  mensagem:
    'A gravação segue quando a internet voltar, com esta página aberta. Se for recusada, um aviso diz por quê, e será preciso digitar de novo.',
  tom: 'atencao',
  confirmar: 'Fechar',
  cancelar: 'Esperar',
}

type Sair = (depois?: () => void) => void

/** Sai da janela em volta, perguntando antes pelo que ela tem por salvar. Fora de uma janela, não há o que perguntar. */
export const SaidaDaJanela = createContext<Sair>(depois => depois?.())

/** Voltar também fecha as janelas que estão no endereço; as outras trocas na mesma tela vêm dela própria. */
const perdeNaIda = ({ de, para, gesto }: Ida) => de.pathname !== para.pathname || gesto === 'POP'

/** Nada do que se digitou numa janela se perde sem uma pergunta, que se desenha com ela. */
export function useSaidaDaJanela(id: string, { alterada, salvando = false, perguntaAoSair = SAIR_SEM_SALVAR }: Edicao) {
  const [digitados] = useState(() => new CamposDigitados())
  const [digitada, setDigitada] = useState(false)
  const [pendente, setPendente] = useState<{ responder: (sair: boolean) => void } | null>(null)
  const aPerder = salvando || (alterada ?? digitada)
  useSegurarODia(aPerder ? 'escrita' : 'aberta')

  useEffect(() => {
    if (!aPerder) return
    marcarJanelaAlterada(id, {
      haOQuePerder: () => salvando || (alterada ?? digitados.restam()),
      perdeNaIda: ida => !salvando && perdeNaIda(ida),
      perguntar: () => new Promise(responder => setPendente({ responder })),
    })
    return () => esquecerJanela(id)
  }, [id, alterada, salvando, aPerder, digitados])

  // A janela que se fecha com a pergunta aberta, porque acabou de salvar, a responde.
  useEffect(() => () => pendente?.responder(false), [pendente])

  async function sair(depois: () => void) {
    if (salvando && temServidor()) return
    const porSalvar = salvando || (alterada ?? digitados.restam())
    if (porSalvar && !(await new Promise<boolean>(responder => setPendente({ responder })))) return
    if (salvando) largarEspera()
    // Já se perguntou: fechar pode mudar o endereço, e quem largou só um formulário de dentro continua na janela.
    digitados.esquecer()
    setDigitada(false)
    esquecerJanela(id)
    depois()
  }

  return {
    sair,
    // O React também traz para cá os eventos das janelas abertas por esta; os campos delas não são desta.
    aoEditar: (evento: SyntheticEvent) => {
      if (!evento.currentTarget.contains(evento.target as Node) || !ehEdicaoDoUsuario(evento)) return
      digitados.anotar(evento.target)
      setDigitada(true)
    },
    pergunta: pendente && (
      <Confirmacao
        pedido={salvando ? SAIR_SEM_ESPERAR : perguntaAoSair}
        responder={resposta => {
          pendente.responder(resposta)
          setPendente(null)
        }}
      />
    ),
  }
}
