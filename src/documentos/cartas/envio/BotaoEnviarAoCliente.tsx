/*
 * Shows the button that opens the sending window, and words it by how the last sending ended. The
 * window is mounted only while open, so each opening starts with fresh state.
 */
import { Mail } from 'lucide-react'
import { useState } from 'react'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { Botao } from '@/data/ui/pagina/Botao'
import { type CartaAMandar, JanelaEnviarAoCliente } from './JanelaEnviarAoCliente'

export function BotaoEnviarAoCliente({ carta, marca }: CartaAMandar) {
  const [aberta, setAberta] = useState(false)
  // Stays below useState, because hooks must run on every render.
  if (carta.situacao !== 'emitida' || !carta.clienteId) return null
  // A failed last sending counts as none here, so the label stays 'Enviar ao cliente'.
  const enviada = carta.envioAoCliente?.ok ? carta.envioAoCliente : null
  return (
    <>
      <Botao
        variante="escritorio"
        icone={<Mail aria-hidden size={14} />}
        title={
          enviada
            ? `Enviada ao cliente em ${dataHoraBrAs(enviada.em)} para ${enviada.paraMascarado}`
            : 'Manda a carta, em PDF, para o DP / RH do cliente do posto'
        }
        onClick={() => setAberta(true)}
      >
        {enviada ? 'Reenviar ao cliente' : 'Enviar ao cliente'}
      </Botao>
      {aberta && <JanelaEnviarAoCliente carta={carta} marca={marca} aoFechar={() => setAberta(false)} />}
    </>
  )
}
