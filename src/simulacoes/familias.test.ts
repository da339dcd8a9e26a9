import { mesesEntre } from '@/data/calendario/dias'
import { marcarContracheques } from './familias/contracheques'
import { sortearFamilias } from './familias/sortear'
import { simular } from './paraTestes'

/*
 * Um ano de contracheques de famílias comuns, ao lado do que a lei manda pagar: líder com gratificação, pai com pensão e consignado,
 * meio período à noite, aprendiz, grávida, acidentado, promovida a meio do mês.
 */
simular({
  nome: 'Contracheques de famílias',
  comeca: '2026-01-02',
  async viver(vida) {
    const familias = sortearFamilias(vida.sorte, vida.inteira ? 14 : 4)
    const { viverTudo } = await marcarContracheques(vida, familias, { meses: mesesEntre('2026-01', '2026-12') })
    await viverTudo()
  },
})
