import { onde } from '@nuvem/cliente/banco'
import { paraISO, paraMs } from '@/data/calendario/fuso'
import { dataHoraBrAs } from '@/data/calendario/textos'
import type { Colecoes } from '@/data/leituras/colecoes'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { pareceRepetido } from './abastecimentoRepetido'
import type { DespesaDeCampo } from './tipos'

type Abastecimento = Colecoes['abastecimentos']

const DOIS_DIAS_MS = 2 * 86_400_000

/** Nulo quando o outro não custa nada à empresa: sem pedido, ou com ele recusado ou cancelado, não se paga duas vezes. */
function comoSePaga({ pagamento, despesaCampoId, pedidoDeReembolso }: Abastecimento): string | null {
  if (pagamento !== 'proprio') return 'pago pela empresa'
  const { situacao = 'pendente', reembolso } = pedidoDeReembolso ?? {}
  if (!despesaCampoId || situacao === 'recusada' || situacao === 'cancelada' || reembolso?.cancelado) return null
  if (reembolso?.pago) return 'já reembolsado'
  return situacao === 'aprovada' ? 'com o reembolso já aprovado' : 'que também espera reembolso'
}

/** O mesmo abastecimento lançado duas vezes, pela mesma pessoa ou por um colega: quem aprova vê-o, e decide. */
export function AvisoDeRepetido({ gasto }: { gasto: Pick<DespesaDeCampo, 'id' | 'tipo'> }) {
  const { data: doGasto } = useCollection(
    gasto.tipo === 'combustivel' ? 'abastecimentos' : semColecao,
    onde('despesaCampoId', '==', gasto.id),
  )
  const [este] = doGasto
  const ms = paraMs(este?.em) ?? 0
  const { data: perto } = useCollection(
    este ? 'abastecimentos' : semColecao,
    onde('veiculoId', '==', este?.veiculoId ?? ''),
    onde('em', '>=', paraISO(ms - DOIS_DIAS_MS)),
    onde('em', '<=', paraISO(ms + DOIS_DIAS_MS)),
  )
  const repetidos = perto.flatMap(outro => {
    const pago = comoSePaga(outro)
    return este && outro.id !== este.id && pago && pareceRepetido(este, outro) ? { ...outro, pago } : []
  })
  if (!repetidos.length) return null
  return (
    <Aviso papel="alert">
      Parece repetido: este carro tem outro abastecimento muito perto deste. Confira os cupons antes de aprovar.
      <ul className="mt-1 list-disc pl-4">
        {repetidos.map(({ id, em, litros, valorCentavos, criadoPorNome, pago }) => (
          <li key={id}>
            {[dataHoraBrAs(em), litros && `${quantidadeEmTexto(litros)} L`, formatarCentavos(valorCentavos ?? 0)]
              .filter(Boolean)
              .join(' · ')}
            , lançado por {criadoPorNome}, {pago}
          </li>
        ))}
      </ul>
    </Aviso>
  )
}
