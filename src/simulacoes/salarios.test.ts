import { type Dia, type Mes, mesesEntre } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { simular } from './paraTestes'
import { abrirEscritorio } from './salarios/escritorio'
import { criarVidas } from './salarios/mundo'
import { diaDeFechar, folhaDevida } from './salarios/verdade'

/* O ano de quem trabalha, folha a folha, contra o que se lhe devia pela lei e pelo que aconteceu. */

const COMECA = '2026-01-01'
/** Cada verba arredonda-se por si. */
const ARREDONDAMENTO = 5

simular({
  nome: 'Salários de um ano',
  comeca: COMECA,
  async viver({ casa, sorte, balanco, inteira }) {
    const [quantas, ate] = inteira ? [60, '2026-12-31'] : [12, '2026-02-28']
    const vidas = criarVidas(sorte, { de: COMECA, ate, quantas })
    const escritorio = await abrirEscritorio(casa, vidas)
    const fechadas = new Map<Mes, Dia>()
    for (const mes of mesesEntre(COMECA.slice(0, 7), ate.slice(0, 7))) {
      const dia = diaDeFechar(mes)
      await escritorio.viverAte(dia)
      const linhas = await escritorio.fecharFolha(mes)
      fechadas.set(mes, dia)
      for (const vida of vidas) {
        const devida = folhaDevida(vida, mes, fechadas)
        const r = linhas.find(({ funcionarioId }) => funcionarioId === vida.id)?.r
        const pago = { Líquido: r?.liquido, INSS: r?.inss, IRRF: r?.irrf, FGTS: r?.fgts }
        const devido = { Líquido: devida.liquido, INSS: devida.inss, IRRF: devida.irrf, FGTS: devida.fgts }
        for (const assunto of ['Líquido', 'INSS', 'IRRF', 'FGTS'] as const) {
          const falta = devido[assunto] - (pago[assunto] ?? 0)
          const certo = Math.abs(falta) <= ARREDONDAMENTO
          const oQue = `${vida.id} em ${mes}: ${formatarCentavos(pago[assunto] ?? 0)} em vez de ${formatarCentavos(devido[assunto])}`
          const porque =
            assunto === 'Líquido' && !certo
              ? ` — devido ${JSON.stringify({ ...devida.doMes, atrasados: devida.atrasados }, (_, v) => (typeof v === 'number' ? Math.round(v) : v))}; pago ${JSON.stringify(r && { s: r.salarioBase, p: r.periculosidade, he: r.horaExtra, dsr: r.dsrHoraExtra, an: r.adicionalNoturno, f: r.descontoFaltas, l: r.lancamentos.map(l => `${l.natureza} ${l.valorCentavos}`) })}`
              : ''
          balanco.anotar(assunto, certo ? 'certas' : 'erradas', oQue + porque, certo ? 0 : falta)
        }
      }
    }
  },
})
