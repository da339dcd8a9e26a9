/*
 * Shows how many people have an open shift now and across how many posts. useTurnosAbertos gives
 * the shifts, or nothing while they are unknown. The panel's mode picks the layout: a large
 * indicator on television, a framed card with a link elsewhere.
 */
import { Users } from 'lucide-react'
import { pluralizar } from '@/data/texto/basico'
import { CartaoDeIndicador } from '@/data/ui/graficos/CartaoDeIndicador'
import { TETO_TURNO_PADRAO_MIN } from '@/escalas/batidas/turnosDeBatidas'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { NumeroDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useTurnosAbertos } from './useTurnosAbertos'

export function CartaoEmPostoAgora() {
  const { leitura, modo, estilo } = usePainel()
  const turnos = useTurnosAbertos()
  const icone = <Users className="text-slate-400" />
  if (!turnos) return <CartaoSemLeitura titulo="Em posto agora" icone={icone} leitura={leitura} />
  const pessoas = turnos.length
  // Zero open shifts hides the card, whereas the absent value tested above means not known and
  // shows the reading state.
  if (!pessoas) return null
  // The Set counts distinct post names: five shifts at Cais, Cais, Doca, Doca and Sede give 3
  // posts.
  const onde = `em ${pluralizar(new Set(turnos.map(({ postoNome }) => postoNome)).size, 'posto', 'postos')}`
  if (modo === 'tv')
    return (
      <CartaoDeIndicador
        valor={pessoas}
        rotulo={pessoas === 1 ? 'pessoa em posto agora' : 'pessoas em posto agora'}
        apoio={onde}
        estilo={estilo}
        icone={icone}
      />
    )
  return (
    <MolduraDoCartao
      titulo={`${pluralizar(pessoas, 'pessoa', 'pessoas')} em posto agora`}
      icone={icone}
      rodape={`entrou e ainda não bateu a saída · a janela lida é a mesma do relógio (${TETO_TURNO_PADRAO_MIN / 60} h, ou mais num plantão longo)`}
      atalho={{ para: '/app/ponto-tempo-real?situacao=noPosto&ver=pessoa', texto: 'ver quem é' }}
    >
      <NumeroDoCartao valor={pessoas}>
        {' '}
        com turno aberto <TextoApagado>{onde}</TextoApagado>
      </NumeroDoCartao>
    </MolduraDoCartao>
  )
}
