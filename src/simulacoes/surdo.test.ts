import { type Dia, mesesEntre, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { PERIODO } from './mundos'
import { simular } from './paraTestes'
import { abrirEscritorio } from './salarios/escritorio'
import { criarVidas, prazoDoAcerto } from './salarios/mundo'
import { abrirTesouraria } from './salarios/pagamentos'
import { contasDe } from './salarios/verdade'
import { abrirSurdo } from './surdo/escritorio'

/*
 * O ano de um escritório que não lê avisos. O que se paga mal sem que nenhum aviso o tenha dito antes, pelo nome da pessoa, ninguém
 * podia ter evitado.
 */

const { comeca: COMECA, acaba } = PERIODO
const ARREDONDAMENTO = 10

const SEM_VALES = { usaVT: false, usaVR: false, usaVA: false }

const emInteiros = (dados: object) => JSON.stringify(dados, (_, v) => (typeof v === 'number' ? Math.round(v) : v))

simular({
  nome: 'Ano de quem não lê avisos',
  comeca: COMECA,
  mundos: ['virada'],
  async viver({ casa, sorte, balanco, inteira }) {
    const [quantas, ate] = inteira ? [60, acaba] : [12, somarDias(COMECA, 58)]
    const vidas = criarVidas(sorte, { de: COMECA, ate, quantas, imprevistos: true, feriasNoLimite: true })
    const tesouraria = abrirTesouraria(casa)
    const surdo = abrirSurdo(casa, tesouraria)
    const escritorio = await abrirEscritorio(casa, vidas, () => SEM_VALES, undefined, surdo.aoSeuJeito)
    const contas = new Map(vidas.map(vida => [vida.id, contasDe(vida)]))

    function comparar(
      id: string,
      assunto: string,
      devido: number,
      pago: number,
      como: object,
      ditos = surdo.ditoDe(id),
    ) {
      const bate = Math.abs(devido - pago) <= ARREDONDAMENTO
      const oQue = `${id}, ${hoje()}: ${formatarCentavos(pago)} em vez de ${formatarCentavos(devido)}; dito ${ditos}; ${emInteiros(como)}`
      balanco.anotar(assunto, bate ? 'certas' : ditos.length ? 'abertas' : 'erradas', oQue, bate ? 0 : devido - pago)
    }

    for (const { id, ferias, saida } of vidas) {
      for (const umas of ferias)
        escritorio.marcar({
          dia: somarDias(umas.inicio, -32),
          async fazer() {
            const feriasId = await tesouraria.marcarFerias(id, umas)
            escritorio.marcar({
              dia: somarDias(umas.inicio, -3),
              async fazer() {
                const valores = await tesouraria.pagarFerias(id, feriasId)
                const devido = contas.get(id)!.pagarFerias(umas, hoje())
                comparar(id, 'Férias', devido.Férias, valores.liquidoCentavos, { devido, valores })
              },
            })
          },
        })
      if (saida)
        escritorio.marcar({
          dia: somarDias(saida.dia, 2),
          async fazer() {
            const { liquidoCentavos, verbas } = await surdo.acertar(id, saida)
            const devido = contas.get(id)!.acerto(saida, hoje(), prazoDoAcerto(saida))
            comparar(id, 'Acerto', devido.Acerto, liquidoCentavos, { devido, verbas })
          },
        })
    }

    for (const mes of mesesEntre(COMECA.slice(0, 7), ate.slice(0, 7))) {
      await escritorio.viverAte(`${proximaCompetencia(mes)}-02`)
      const pagaEm: Dia = `${proximaCompetencia(mes)}-05`
      const linhas = await surdo.fecharFolha(mes, pagaEm)
      for (const { id, admissao, registrada, saida } of vidas) {
        if (registrada > hoje() || admissao.slice(0, 7) > mes || (saida && saida.dia.slice(0, 7) <= mes)) continue
        const r = linhas.find(({ funcionarioId }) => funcionarioId === id)?.r
        const devido = contas.get(id)!.folha(mes, hoje(), pagaEm)
        const ditos = surdo.ditoDoMes(id, mes, !!(devido.deAntes || devido.abono))
        comparar(id, 'Líquido', devido.Líquido, r?.liquido ?? 0, { devido, r }, ditos)
      }
    }
  },
})
