import { apagarCampo } from '@nuvem/cliente/banco'
import { iguais } from '@nuvem/comum/consulta'
import { ehApagar } from '@/data/gravacao/dados'

/** `seguirLei` marca os campos que acompanham o valor da lei, em vez de ter o seu. */
type Ajustes = Readonly<Record<string, unknown>> & { seguirLei?: Readonly<Record<string, unknown>> }

/** O que gravar: só o que mudou. As marcas do pedido são todas as que ficam, e um valor digitado deixa de seguir a lei. */
export function alteracoesComSeguirLei(guardados: Ajustes, { seguirLei: pedidas = {}, ...campos }: Ajustes): Ajustes {
  const guardadas = guardados.seguirLei ?? {}
  const valores = Object.fromEntries(
    Object.entries(campos).filter(
      ([campo, valor]) => valor !== undefined && (ehApagar(valor) || !iguais(valor, guardados[campo])),
    ),
  )
  const marcas: Record<string, unknown> = {}
  for (const campo of new Set([...Object.keys(guardadas), ...Object.keys(pedidas)])) {
    const guardada = guardadas[campo]
    const pedida = pedidas[campo]
    const digitado = campo in valores && !ehApagar(valores[campo])
    if (ehApagar(pedida) || (digitado && (guardada || pedida)) || (guardada && !(campo in pedidas)))
      marcas[campo] = apagarCampo()
    else if (pedida && pedida !== guardada) marcas[campo] = pedida
  }
  return { ...valores, ...(Object.keys(marcas).length > 0 && { seguirLei: marcas }) }
}
