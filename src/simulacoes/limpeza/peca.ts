import { type Dia, diasDoMes, type Mes, mesesEntre } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { criarAgenda, type Vida } from '../paraTestes'
import { abrirTesouraria } from '../salarios/pagamentos'
import { abrirEscritorio } from './escritorio'
import { criarGente, EMPRESAS, ehFeriado, type Pessoa } from './mundo'
import { contasDe } from './verdade'

const emInteiros = (dados: object) =>
  JSON.stringify(dados, (_, v) => (typeof v === 'number' ? Math.round(v) || undefined : (v ?? undefined)))

/** A gente, quem a registra e lhe paga, e o que se marca para acontecer. */
export async function abrirPeca({ casa, sorte, balanco, inteira }: Vida) {
  const meses = mesesEntre('2026-01', inteira ? '2026-12' : '2026-02')
  const quantas = Number(process.env.GENTE ?? (inteira ? 40 : 12))
  // A empresa começa a usar o sistema no dia 2.
  const gente = criarGente(sorte, quantas, meses.flatMap(diasDoMes).slice(1))
  const porId = new Map(gente.map(pessoa => [pessoa.id, pessoa]))
  const escritorio = await abrirEscritorio(casa, gente)
  const tesourarias = new Map(
    EMPRESAS.map(empresaId => [
      empresaId,
      abrirTesouraria(casa, { empresaId, ehFeriado: (id, dia) => ehFeriado(porId.get(id)!, dia) }),
    ]),
  )
  const contas = new Map(gente.map(pessoa => [pessoa.id, contasDe(pessoa)]))
  const agenda = criarAgenda(casa)

  return {
    ...{ casa, balanco, meses: meses as readonly Mes[], gente, porId, escritorio, tesourarias, contas },
    viverTudo: agenda.viverTudo,
    marcar: (dia: Dia, hora: string, fazer: () => Promise<unknown>) =>
      agenda.marcar(dia, hora, async () => {
        await escritorio.bater()
        await fazer()
        await escritorio.esperar()
      }),
    /** Cada verba arredonda-se por si. */
    comparar(assunto: string, pessoa: Pessoa, [pago, certo]: [number, number], como: object, tolera = 8) {
      const bate = Math.abs(certo - pago) <= tolera
      const valores = `${formatarCentavos(pago)} em vez de ${formatarCentavos(certo)}`
      const oQue = bate ? '' : `${pessoa.id}, ${hoje()}: ${valores}; ${emInteiros({ ...como, pessoa })}`
      balanco.anotar(assunto, bate ? 'certas' : 'erradas', oQue, bate ? 0 : certo - pago)
    },
  }
}
export type Peca = Awaited<ReturnType<typeof abrirPeca>>
