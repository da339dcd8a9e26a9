/*
 * Offers a button that sends a letter out for electronic signature. It renders for a user who may
 * open 'assinaturas' and a letter that is 'emitida' and has no envelope yet. A click mounts
 * JanelaDoEnvio, which reads the employee record and hands the window a send function. A failed
 * send comes back as text for the window to show, while a successful one closes the window and
 * raises a toast.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { PenLine } from 'lucide-react'
import { useRef, useState } from 'react'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { podeMexerNasCartas } from '../direitos'
import type { CartaAMandar } from '../envio/JanelaEnviarAoCliente'
import { enviarCartaParaAssinar } from './enviarCartaParaAssinar'
import { JanelaAssinarCarta } from './JanelaAssinarCarta'
import { responde, resumoDoPlano } from './planoDaCarta'
import type { OpcoesDaCarta } from './rascunhoDaCarta'

const DICA =
  'Manda a carta pelo módulo Assinaturas: o colaborador toma ciência e o cliente confirma o recebimento (você escolhe quem e como)'

function JanelaDoEnvio({ carta, marca, aoFechar }: CartaAMandar & { aoFechar: () => void }) {
  const { ator, orgId } = useAuth()
  const notify = useToast()
  const { data: ficha, ...leitura } = useDoc('funcionarios', carta.funcionarioId)

  // Holds the key of the last attempt beside the options it was made for. Sending the same options
  // again reuses that key, and changed options, such as another prazoDias, get a new one. A ref
  // keeps it across renders without causing one.
  const tentativa = useRef({ opcoes: '', chave: '' })

  const enviarLida = useDepoisDeLer(estadoDasLeituras(leitura), async (opcoes: OpcoesDaCarta) => {
    if (!ator || !ficha || !podeMexerNasCartas(ator)) return 'sem permissão para enviar esta carta.'
    const escritas = JSON.stringify(opcoes)
    if (tentativa.current.opcoes !== escritas) tentativa.current = { opcoes: escritas, chave: novoId() }
    const { chave } = tentativa.current
    const feito = await enviarCartaParaAssinar({ ...opcoes, carta, ficha, marca, orgId, uid: ator.uid, chave })
    if (!feito.ok) return feito.motivo
    const { plano, empresa } = opcoes
    const colaborador = carta.pessoa.nome
    const resumo = plano ? resumoDoPlano(plano, { colaborador, empresa }) : `${colaborador} assina`
    // The order is mentioned only when it matters: a sequential plan where one person passes
    // responde and another just gets a copy adds nothing to the message.
    const emOrdem = plano?.ordem === 'sequencial' && plano.fila.filter(responde).length > 1 ? ', nesta ordem' : ''
    aoFechar()
    notify(
      `Carta enviada: ${resumo}${emOrdem}. ${feito.aviso ?? 'Acompanhe em Assinaturas.'}`,
      feito.aviso ? 'error' : 'success',
    )
  })
  // Turns a rejection into a phrase, so the window receives a text in both kinds of failure and
  // can leave its busy state.
  const enviar = (opcoes: OpcoesDaCarta) => enviarLida(opcoes).catch(erro => mensagemDeErro(erro, 'enviar a carta'))
  return <JanelaAssinarCarta carta={carta} aoFechar={aoFechar} aoEnviar={enviar} />
}

export function BotaoAssinarCarta({ carta, marca }: CartaAMandar) {
  const { ator } = useAuth()
  const [aberta, setAberta] = useState(false)
  const abreAssinaturas = !!ator && podeAbrir(ator.role, 'assinaturas', ator.permissoes, ator.isSuperAdmin)
  // Depois de enviada, a janela continua aberta até dizer o que houve.
  if (!aberta && (!abreAssinaturas || carta.situacao !== 'emitida' || carta.assinatura?.envelopeId)) return null
  return (
    <>
      <Botao
        variante="escritorio"
        icone={<PenLine aria-hidden size={14} />}
        title={DICA}
        onClick={() => setAberta(true)}
      >
        Assinatura eletrônica
      </Botao>
      {aberta && <JanelaDoEnvio carta={carta} marca={marca} aoFechar={() => setAberta(false)} />}
    </>
  )
}
