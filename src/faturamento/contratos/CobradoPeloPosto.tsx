import { onde } from '@nuvem/cliente/banco'
import { SEMPRE } from '@nuvem/comum/anteriores'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { useCollection } from '@/data/leituras/ganchos'
import { naData } from '@/data/passado/passado'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import type { RespostaDesdeQuando } from '@/data/ui/formulario/respostaDesdeQuando'
import type { Posto } from '@/escalas/tipos'
import { normalizarCompetencia } from '../fatura/leitura'
import type { Fatura } from '../tipos'
import { dizerMeses } from './mesCobrado'

interface Props {
  posto: Posto
  /** De quem ele passa a ser, e desde quando. */
  clienteId: string
  desdeQuando: RespostaDesdeQuando
}

/** O que já se emitiu a quem, afinal, não tinha o posto no mês. A do mês é do contrato, e não do posto. */
function mesesDeOutro({ posto, clienteId, desdeQuando }: Props, faturas: readonly Fatura[]) {
  const meses = faturas
    .filter(uma => faturaEmitidaOuPaga(uma) && (uma.adicional || !uma.contratoId) && uma.clienteId !== clienteId)
    .flatMap(uma => {
      const mes = normalizarCompetencia(uma.competencia)
      const passou = !!desdeQuando && (desdeQuando === SEMPRE || desdeQuando <= `${mes}-01`)
      return mes && passou && naData(posto, `${mes}-01`).clienteId === uma.clienteId ? mes : []
    })
  return [...new Set(meses)].sort()
}

export function CobradoPeloPosto(props: Props) {
  const { data: faturas } = useCollection('faturas', onde('postoId', '==', props.posto.id))
  const meses = mesesDeOutro(props, faturas)
  if (!meses.length) return null
  return (
    <NotaDoFormulario tom="atencao">
      O que se cobrou por este posto em {dizerMeses(meses)} já saiu em nome do anterior: cancele o que se emitiu e
      emita-o de novo.
    </NotaDoFormulario>
  )
}
