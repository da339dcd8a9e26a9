import { type Dia, mesesEntre, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { abrirDp } from './familias/escritorio'
import { sortearFamilias } from './familias/sortear'
import { contasDe, sabeDaLicenca } from './familias/verdade'
import { criarAgenda, simular } from './paraTestes'
import { prazoDoAcerto } from './salarios/mundo'
import { abrirTesouraria } from './salarios/pagamentos'

/*
 * Um ano de contracheques de famílias comuns, ao lado do que a lei manda pagar: líder com gratificação, pai com pensão e consignado,
 * meio período à noite, aprendiz, grávida, acidentado, promovida a meio do mês.
 */

const COMECA = '2026-01-02'
const MESES = mesesEntre('2026-01', '2026-12')

const PARCELAS_DO_13 = [
  { parcela: 'primeira', dia: '2026-11-25', pagaEm: '2026-11-30' },
  { parcela: 'anual', dia: '2026-12-17', pagaEm: '2026-12-18' },
] as const

const SEGUNDA_PARCELA = '13º, 2ª parcela'

/** Cada verba arredonda-se por si: as de um termo são muitas, e as diferenças de meses atrás também. */
const ARREDONDAMENTO = 6
const COM_MUITAS_VERBAS = 8

/** Sem o que é nulo, e os centavos inteiros. */
const enxuto = (dados: object) =>
  JSON.stringify(dados, (_, v) => (typeof v === 'number' ? Math.round(v) || undefined : (v ?? undefined)))

simular({
  nome: 'Contracheques de famílias',
  comeca: COMECA,
  async viver({ casa, sorte, balanco, inteira }) {
    const familias = sortearFamilias(sorte, inteira ? 14 : 4)
    const tesouraria = abrirTesouraria(casa)
    const dp = await abrirDp(casa, familias)
    const contas = new Map(familias.map(f => [f.id, contasDe(f)]))
    const agenda = criarAgenda(casa)
    const marcar = (dia: Dia, hora: string, fazer: () => Promise<unknown>) =>
      agenda.marcar(dia, hora, async () => {
        await dp.bater()
        await fazer()
        await dp.esperar()
      })

    function comparar(quem: string, devido: object, pago: Record<string, number | undefined>, como: object) {
      const f = familias.find(({ id }) => id === quem)!
      const { seAPensaoAbatesse: pelaPensao = 0 } = devido as { seAPensaoAbatesse?: number }
      for (const [assunto, centavos = 0] of Object.entries(pago)) {
        const certo = (devido as Record<string, number>)[assunto]!
        const tolera =
          ARREDONDAMENTO +
          (f.salario.length > 1 ? COM_MUITAS_VERBAS : 0) +
          (assunto === 'Acerto' ? COM_MUITAS_VERBAS : 0)
        const bate = Math.abs(certo - centavos) <= tolera
        // A pensão que abate o imposto do 13º sem se tirar dele diz-se a quem o fecha, que decide.
        const dita = assunto === SEGUNDA_PARCELA && Math.abs(certo + pelaPensao - centavos) <= tolera
        const oQue = `${quem}, ${hoje()}: ${formatarCentavos(centavos)} em vez de ${formatarCentavos(certo)}; ${enxuto({ f, devido, como })}`
        balanco.anotar(assunto, bate ? 'certas' : dita ? 'abertas' : 'erradas', oQue, bate ? 0 : certo - centavos)
      }
    }

    for (const f of familias) {
      const { id, admissao, salario, gratificacoes = [], faltas = [], licenca, ferias = [], saida } = f
      if (admissao <= COMECA) await dp.admitir(f)
      else marcar(admissao, '09:00', () => dp.admitir(f))
      for (const mudanca of salario.slice(1)) marcar(mudanca.sabe, '10:00', () => dp.mudarSalario(f, mudanca))
      for (const mudanca of gratificacoes) marcar(mudanca.sabe, '10:00', () => dp.mudarGratificacao(f, mudanca))
      for (const dia of faltas) marcar(somarDias(dia, 1), '10:00', () => dp.faltar(f, dia))
      if (licenca) marcar(sabeDaLicenca(f), '10:00', () => dp.licenciar(f))
      for (const umas of ferias)
        marcar(somarDias(umas.inicio, -33), '11:00', async () => {
          const feriasId = await tesouraria.marcarFerias(id, umas)
          marcar(somarDias(umas.inicio, -3), '11:00', async () => {
            const valores = await tesouraria.pagarFerias(id, feriasId)
            comparar(id, contas.get(id)!.pagarFerias(umas, hoje()), { Férias: valores.liquidoCentavos }, valores)
          })
        })
      if (saida)
        marcar(somarDias(saida.dia, 2), '14:00', async () => {
          const { liquidoCentavos, verbas } = await tesouraria.acertar(id, saida)
          comparar(id, contas.get(id)!.acerto(hoje(), prazoDoAcerto(saida)), { Acerto: liquidoCentavos }, verbas)
        })
    }

    for (const mes of MESES) {
      if (familias.some(f => f.adiantamento)) marcar(`${mes}-19`, '15:00', () => dp.pagarAdiantamento(mes))
      marcar(`${proximaCompetencia(mes)}-02`, '15:00', async () => {
        const { linhas } = await tesouraria.fecharFolha(mes, `${proximaCompetencia(mes)}-05`)
        for (const { id, admissao, saida } of familias) {
          if (admissao.slice(0, 7) > mes || (saida && saida.dia.slice(0, 7) <= mes)) continue
          const r = linhas.find(({ funcionarioId }) => funcionarioId === id)?.r
          const impostos = { INSS: r?.inss, IRRF: r?.irrf, FGTS: r?.fgts }
          const pago = { ...impostos, 'Salário-família': r?.salarioFamilia, Líquido: r?.liquido }
          comparar(id, contas.get(id)!.folha(mes, hoje()), pago, { ...r })
        }
      })
    }

    for (const { parcela, dia, pagaEm } of PARCELAS_DO_13)
      marcar(dia, '16:00', async () => {
        const linhas = await tesouraria.fecharParcela(2026, parcela, pagaEm)
        for (const { id, saida } of familias) {
          // Quem saiu na véspera, e só depois se soube, ainda a recebe.
          if (saida && somarDias(saida.dia, 2) <= dia) continue
          const linha = linhas.find(({ funcionarioId }) => funcionarioId === id)
          const pago =
            parcela === 'primeira'
              ? { '13º, 1ª parcela': linha?.primeiraParcelaCentavos }
              : { [SEGUNDA_PARCELA]: linha?.segundaParcelaCentavos, 'FGTS do 13º': linha?.fgtsCentavos }
          comparar(id, contas.get(id)![parcela](hoje()), pago, { ...linha })
        }
      })
    await agenda.viverTudo()
  },
})
