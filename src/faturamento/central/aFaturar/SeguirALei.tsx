/*
 * Offers a button that moves an item's contract to the legal rates, and renders nothing where that
 * does not apply or the user may not edit. A refused change is turned into an exception so that
 * the saving hook can show its message.
 */
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import type { ItemAFaturar } from '../../emitir/tipos'
import { semPisCofins } from '../../retencoes/parametrosLegais'
import type { Contrato } from '../../tipos'
import { passarContratosParaALei } from '../../tributos/passarContratosParaALei'
import { pccDigitado } from '../../tributos/reforma'
import type { PropsComLeitura } from '../MolduraDoAFaturar'

/** Onde a alíquota digitada reteria mais que a lei. A medição fechada já congelou a retenção dela. */
export function SeguirALei({ item, central }: Pick<PropsComLeitura, 'central'> & { item: ItemAFaturar }) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao({ frase: erro => (erro as Error).message })
  const contrato = central.contratosPorId.get(item.contratoId ?? '')
  // The comparison is with null, so a typed rate of 0 would still count as typed.
  const reteriaMais = semPisCofins(item.dataVencimento) && pccDigitado(contrato) !== null
  if (!ator || !central.podeEditar || !contrato || item.origem === 'medicao' || !reteriaMais) return null

  // The contract and the user id come in as parameters because the null checks above do not carry
  // into a hoisted function; the click handler passes the checked values.
  async function seguir(deste: Contrato, porUid: string) {
    const { ok, texto } = await passarContratosParaALei([deste], false, porUid)
    if (!ok) throw new Error(texto)
    return texto
  }

  return (
    <Botao variante="secundario" disabled={gravando} onClick={() => gravar(() => seguir(contrato, ator.uid))}>
      Seguir a lei neste contrato
    </Botao>
  )
}
