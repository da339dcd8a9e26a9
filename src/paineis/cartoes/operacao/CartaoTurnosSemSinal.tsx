/*
 * Lists today's shifts that the server stamped as not showed up or as arrived late. The shifts
 * come from usePresencaDosTurnos already limited to these two situations, are put in order with
 * the absent first, and are then cut to the visible window. Title and colour follow the worst case
 * present.
 */
import { BellRing } from 'lucide-react'
import { linkDoDiaNoPosto } from '@/escalas/agenda/celulas'
import { textoDaPresenca } from '@/escalas/agenda/turno'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { usePresencaDosTurnos } from './usePresencaDosTurnos'

export function CartaoTurnosSemSinal() {
  const { turnos, estado } = usePresencaDosTurnos('nao-apareceu', 'chegou-atrasado')
  // Called before the returns below to keep the order of hooks stable between renders.
  const janela = useJanelaDaLista(turnos.length)
  if (estado.erro || estado.carregando)
    return <CartaoSemLeitura titulo="Turnos sem sinal" icone={<BellRing />} leitura={estado} />
  if (!turnos.length) return null
  const semSinal = turnos.filter(({ presenca }) => presenca === 'nao-apareceu')
  // The two filters split the same list, so no shift is lost or repeated and each group keeps its
  // order. Slicing happens after this, which gives the absent the first places in the window: late
  // Bia and absent Caio come out as Caio, Bia.
  const emOrdem = [...semSinal, ...turnos.filter(({ presenca }) => presenca !== 'nao-apareceu')]
  return (
    <MolduraDoCartao
      titulo={
        semSinal.length
          ? `${semSinal.length} sem dar sinal ${semSinal.length === 1 ? 'no posto' : 'nos postos'}`
          : `${turnos.length} chegaram atrasados`
      }
      icone={<BellRing />}
      tom={semSinal.length ? 'ruim' : 'atencao'}
      rodape="o alarme é do servidor, de 15 em 15 minutos — a tela só lê o carimbo"
      atalho={{ para: '/app/agenda-escala', texto: 'abrir a agenda do dia' }}
    >
      {emOrdem.slice(janela.inicio, janela.fim).map(turno => (
        <LinhaDoCartao
          key={turno.id}
          tom={turno.presenca === 'nao-apareceu' ? 'ruim' : 'atencao'}
          para={turno.postoId && linkDoDiaNoPosto(turno.postoId, turno.data)}
        >
          <b>{turno.funcionarioNome || 'sem nome'}</b>
          {turno.horario && <TextoApagado> · entrada {turno.horario}</TextoApagado>} — {textoDaPresenca(turno)}
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
