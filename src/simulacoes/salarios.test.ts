import { type Dia, diaDaSemana, type Mes, mesesEntre, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { type Balanco, simular } from './paraTestes'
import { abrirEscritorio } from './salarios/escritorio'
import { criarVidas, FERIADOS, type Vida } from './salarios/mundo'
import { abrirTesouraria } from './salarios/pagamentos'
import { contasDe } from './salarios/verdade'

/* O ano de quem trabalha, pagamento a pagamento, contra o que se lhe devia pela lei e pelo que aconteceu. */

const COMECA = '2026-01-01'
/** Cada verba arredonda-se por si. */
const ARREDONDAMENTO = 5

const bancoAberto = (dia: Dia): Dia =>
  diaDaSemana(dia) % 6 && !FERIADOS.includes(dia) ? dia : bancoAberto(somarDias(dia, -1))

const emInteiros = (dados: object) => JSON.stringify(dados, (_, v) => (typeof v === 'number' ? Math.round(v) : v))

/** `devido` traz, além dos valores com nome de assunto, as contas que os explicam. */
function comparar(
  balanco: Balanco,
  quem: string,
  devido: object,
  pago: Record<string, number | undefined>,
  contas: object,
) {
  for (const [assunto, centavos = 0] of Object.entries(pago)) {
    const certo = (devido as Record<string, number>)[assunto]!
    const falta = certo - centavos
    const bate = Math.abs(falta) <= ARREDONDAMENTO
    const oQue = `${quem}, ${hoje()}: ${formatarCentavos(centavos)} em vez de ${formatarCentavos(certo)}; devido ${emInteiros(devido)}; pago ${emInteiros(contas)}`
    balanco.anotar(assunto, bate ? 'certas' : 'erradas', bate ? '' : oQue, bate ? 0 : falta)
  }
}

simular({
  nome: 'Salários de um ano',
  comeca: COMECA,
  async viver({ casa, sorte, balanco, inteira }) {
    const [quantas, ate] = inteira ? [60, '2026-12-31'] : [12, '2026-02-28']
    const vidas = criarVidas(sorte, { de: COMECA, ate, quantas, imprevistos: true })
    const tesouraria = abrirTesouraria(casa)
    const escritorio = await abrirEscritorio(casa, vidas, undefined, tesouraria.comOsMesesReabertos)
    const contas = new Map(vidas.map(vida => [vida.id, contasDe(vida)]))

    const marcarFerias = ({ id, ferias }: Vida) =>
      ferias.map(umas => ({
        dia: somarDias(umas.inicio, -32),
        async fazer() {
          const feriasId = await tesouraria.marcarFerias(id, umas)
          escritorio.marcar({
            dia: somarDias(umas.inicio, -3),
            async fazer() {
              const valores = await tesouraria.pagarFerias(id, feriasId)
              const devido = contas.get(id)!.pagarFerias(umas, hoje())
              comparar(balanco, id, devido, { Férias: valores.liquidoCentavos }, valores)
            },
          })
        },
      }))
    const sair = ({ id, saida }: Vida) =>
      saida
        ? {
            dia: somarDias(saida.dia, 2),
            async fazer() {
              const { liquidoCentavos, verbas } = await tesouraria.acertar(id, saida)
              const devido = contas.get(id)!.acerto(saida, hoje(), bancoAberto(somarDias(saida.dia, 10)))
              const termo = Object.fromEntries(verbas.map(verba => [verba.id, verba.centavos]))
              comparar(balanco, id, devido, { Acerto: liquidoCentavos }, termo)
            },
          }
        : []
    escritorio.marcar(...vidas.flatMap(marcarFerias), ...vidas.flatMap(sair))

    const fecharFolha = async (mes: Mes) => {
      const pagaEm = `${proximaCompetencia(mes)}-05`
      const linhas = await tesouraria.fecharFolha(mes, pagaEm)
      for (const { id, admissao, saida } of vidas) {
        if (admissao.slice(0, 7) > mes || (saida && saida.dia.slice(0, 7) <= mes)) continue
        const r = linhas.find(({ funcionarioId }) => funcionarioId === id)?.r
        const devido = contas.get(id)!.folha(mes, hoje(), pagaEm)
        const lancados = r?.lancamentos.map(({ natureza, valorCentavos }) => `${natureza} ${valorCentavos}`)
        comparar(
          balanco,
          id,
          devido,
          { Líquido: r?.liquido, INSS: r?.inss, IRRF: r?.irrf, FGTS: r?.fgts },
          { ...r, lancamentos: lancados, avisos: [], ferias: r?.ferias?.baseInssCentavos, percentuais: 0 },
        )
      }
    }
    for (const mes of mesesEntre(COMECA.slice(0, 7), ate.slice(0, 7))) {
      for (const [dia, parcela] of [
        ['2026-11-25', 'primeira'],
        ['2026-12-17', 'anual'],
      ] as const) {
        if (!dia.startsWith(mes)) continue
        await escritorio.viverAte(dia)
        const linhas = await tesouraria.fecharParcela(
          2026,
          parcela,
          parcela === 'primeira' ? '2026-11-30' : '2026-12-18',
        )
        for (const linha of linhas) {
          const conta = contas.get(linha.funcionarioId)!
          if (parcela === 'primeira')
            comparar(
              balanco,
              linha.nome,
              conta.primeiraParcela(dia),
              { '13º, 1ª parcela': linha.primeiraParcelaCentavos },
              linha,
            )
          else
            comparar(
              balanco,
              linha.nome,
              conta.segundaParcela(dia),
              { '13º, 2ª parcela': linha.segundaParcelaCentavos },
              linha,
            )
        }
      }
      await escritorio.viverAte(`${proximaCompetencia(mes)}-02`)
      await fecharFolha(mes)
    }
  },
})
