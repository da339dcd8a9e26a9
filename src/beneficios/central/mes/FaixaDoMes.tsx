/*
 * Reports how far the month's orders have got and offers to assemble them all. Both components
 * derive the same list of situations from central, one entry per benefit and company, where an
 * empty estado means the order does not exist yet. That count decides whether the button appears
 * and how the strip is coloured and worded.
 */
import { useState } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import { pedidoEmPreparo, ROTULOS_DOS_BENEFICIOS } from '../../pedidos/estados'
import { SO_QUEM_MONTA } from '../campos'
import { MontarOMes } from './janelasDeMontar'
import { type SituacaoDoMes, situacaoDosPedidosDoMes } from './pedidosDoMes'
import type { Central } from './useCentral'

/**
 * The empty case comes first because the estado test needs a value: no order asks for attention,
 * one in preparation is neutral, and the remaining states are ok.
 */
function tomDa({ estado }: SituacaoDoMes): Tom {
  if (!estado) return 'atencao'
  return pedidoEmPreparo({ estado }) ? 'neutro' : 'ok'
}

const situacoesDe = ({ competencia, linhas, base, pedidos }: Central) =>
  situacaoDosPedidosDoMes(competencia, linhas, base.empresas, pedidos)

const porMontar = (situacoes: readonly SituacaoDoMes[]) => situacoes.filter(({ estado }) => !estado).length

export function BotaoDoMesInteiro({ central }: { central: Central }) {
  // The window depends on this flag and not on the count, so it stays open when the last order is
  // assembled and the button disappears.
  const [montando, setMontando] = useState(false)
  return (
    <>
      {porMontar(situacoesDe(central)) > 0 && (
        <Botao
          disabled={!central.podeMontar}
          title={central.podeMontar ? undefined : SO_QUEM_MONTA}
          onClick={() => setMontando(true)}
        >
          Montar o mês inteiro
        </Botao>
      )}
      {montando && <MontarOMes central={central} aoFechar={() => setMontando(false)} />}
    </>
  )
}

export function FaixaDoMes({ central }: { central: Central }) {
  const situacoes = situacoesDe(central)
  const faltam = porMontar(situacoes)
  if (!situacoes.length) return null
  return (
    <Aviso gravidade={faltam ? 'atencao' : 'certo'} className="flex-1 basis-80 py-1.5!">
      <details>
        <summary className="cursor-pointer">
          <b>Pedidos de {mesBr(central.competencia)}</b> ·{' '}
          {faltam ? `${faltam} de ${situacoes.length} ainda não montado(s)` : 'todos montados'}
        </summary>
        <div className="mt-1.5 flex flex-wrap gap-1.5">
          {situacoes.map(uma => (
            <Selo key={uma.beneficio + uma.empresaId} quebra tom={tomDa(uma)}>
              {ROTULOS_DOS_BENEFICIOS[uma.beneficio]} · {uma.empresaNome}: {uma.rotulo} ({uma.pessoas})
            </Selo>
          ))}
        </div>
      </details>
    </Aviso>
  )
}
