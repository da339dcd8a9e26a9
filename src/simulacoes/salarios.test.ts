import { CANCELADA } from '@/cadastro/prazos/periodosDasFerias'
import { type Mes, mesAnterior, mesesEntre, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import { updateItem } from '@/data/gravacao/itens'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { LinhaDaFolhaFechada } from '@/folha/folhaFechada'
import { trocarPlantao, trocarSoODia } from './escalaEPonto'
import { conforme, PERIODO } from './mundos'
import { simular } from './paraTestes'
import { acasos } from './salarios/acasos'
import { type Ato, abrirEscritorio } from './salarios/escritorio'
import { criarVidas, prazoDoAcerto, type Saida, type Vida } from './salarios/mundo'
import { abrirTesouraria, PARCELAS_DO_13 } from './salarios/pagamentos'
import { contasDe } from './salarios/verdade'

/* O ano de quem trabalha, pagamento a pagamento, contra o que se lhe devia pela lei e pelo que aconteceu. */

const { comeca: COMECA, acaba } = PERIODO
/** Cada verba arredonda-se por si. */
const ARREDONDAMENTO = 5
/** Um termo tem o dobro das verbas de uma folha. */
const VEZES_NO_TERMO = 2

/** Do termo, o que é do mês, e não do fim do contrato. */
const DE_SALARIO = /^(saldo|hora-extra|noturno|ferias-dif|faltas|lanc-(?!abono))/

const emInteiros = (dados: object) => JSON.stringify(dados, (_, v) => (typeof v === 'number' ? Math.round(v) : v))

simular({
  nome: 'Salários de um ano',
  comeca: COMECA,
  mundos: ['dificil', 'virada'],
  async viver({ casa, sorte, balanco, inteira }) {
    const [quantas, ate] = inteira ? [60, acaba] : [conforme(12, 28), somarDias(COMECA, 58)]
    const vidas = criarVidas(sorte, { de: COMECA, ate, quantas, imprevistos: true })
    const { soODia, permutas, desmarcadas } = acasos(sorte, vidas, { de: COMECA, ate })
    const tesouraria = abrirTesouraria(casa)
    const escritorio = await abrirEscritorio(casa, vidas, undefined, tesouraria.comOsMesesReabertos)
    const contas = new Map(vidas.map(vida => [vida.id, contasDe(vida)]))
    const salarios = new Map(vidas.map(({ id }) => [id, { centavos: 0, pagamentos: 0 }]))

    /** `devido` traz, além do valor de cada assunto pago, as contas que o explicam. */
    function comparar(quem: string, devido: object, pago: Record<string, number | undefined>, como: object, vezes = 1) {
      for (const [assunto, centavos = 0] of Object.entries(pago)) {
        const certo = (devido as Record<string, number>)[assunto]!
        const bate = Math.abs(certo - centavos) <= ARREDONDAMENTO * vezes
        const valores = `${formatarCentavos(centavos)} em vez de ${formatarCentavos(certo)}`
        const oQue = `${quem}, ${hoje()}: ${valores}; devido ${emInteiros(devido)}; pago ${emInteiros(como)}`
        balanco.anotar(assunto, bate ? 'certas' : 'erradas', oQue, bate ? 0 : certo - centavos)
      }
    }

    function pagouSalario(id: string, centavos: number) {
      const seu = salarios.get(id)!
      seu.centavos += centavos
      seu.pagamentos++
    }

    const marcarFerias = ({ id, ferias }: Vida) =>
      ferias.map(umas => ({
        dia: somarDias(umas.inicio, -32),
        async fazer() {
          const feriasId = await tesouraria.marcarFerias(id, umas)
          escritorio.marcar({
            dia: somarDias(umas.inicio, -3),
            async fazer() {
              const valores = await tesouraria.pagarFerias(id, feriasId)
              comparar(id, contas.get(id)!.pagarFerias(umas, hoje()), { Férias: valores.liquidoCentavos }, valores)
            },
          })
        },
      }))
    /** O que se pagou sem esperar pela folha seguinte, e se o veem a pessoa, quem paga e quem concilia. */
    async function conferirComplementares() {
      for (const paga of tesouraria.complementares.pagas.splice(0)) {
        const { competencia, pagamentoEm, linhas } = paga
        const { custo, de } = await tesouraria.complementares.ondeSeVe(paga)
        comparar(paga.id, { Custo: custo.devido }, { Custo: custo.nasContas }, paga)
        for (const linha of linhas) {
          const { funcionarioId: id, brutoCentavos, liquidoCentavos: Complementar, inssCentavos, irrfCentavos } = linha
          const devido = contas.get(id)!.complementar(competencia, hoje(), pagamentoEm)
          const { Complementar: liquido } = devido
          const impostos = { 'INSS da complementar': inssCentavos, 'IRRF da complementar': irrfCentavos }
          const pago = { Complementar, ...impostos, 'FGTS da complementar': linha.fgtsCentavos }
          comparar(id, devido, pago, linha)
          comparar(id, { Contracheque: liquido, 'Linha do banco': liquido }, de(id), linha)
          const do13 = somaDe(
            linha.verbas.filter(({ natureza }) => natureza === 'decimoAnterior'),
            um => um.valorCentavos,
          )
          pagouSalario(id, brutoCentavos - devido.abono - do13)
        }
      }
    }

    const noTermo = new Map<string, number>()

    async function conferirAcerto(id: string, saida: Saida, origem: Awaited<ReturnType<typeof tesouraria.acertar>>) {
      await conferirComplementares()
      const { liquidoCentavos, verbas } = origem
      const devido = contas.get(id)!.acerto(saida, hoje(), prazoDoAcerto(saida))
      const termo = Object.fromEntries(verbas.map(verba => [verba.id, verba.centavos]))
      comparar(id, devido, { Acerto: liquidoCentavos }, termo, VEZES_NO_TERMO)
      const deSalario = somaDe(verbas, ({ id: qual, tipo, centavos }) =>
        DE_SALARIO.test(qual) ? (tipo === 'provento' ? centavos : -centavos) : 0,
      )
      pagouSalario(id, deSalario - (noTermo.get(id) ?? 0))
      noTermo.set(id, deSalario)
    }

    /** O que se soube depois de pago o termo acerta-se à parte: a ficha de quem saiu diz de quanto ele seria. */
    async function conferirTermoPago(id: string, saida: Saida) {
      const { termo, mudouDepois } = (await tesouraria.termoDe(id))!
      const devido = contas.get(id)!.acerto(saida, hoje(), prazoDoAcerto(saida), true)
      const [pago, dito] = [termo.liquidoCentavos, mudouDepois?.liquidoCentavos ?? termo.liquidoCentavos]
      const bate = (centavos: number) => Math.abs(devido.Acerto - centavos) <= ARREDONDAMENTO * VEZES_NO_TERMO
      const oQue = `${id}, ${hoje()}: pagos ${formatarCentavos(pago)}, e diz ${formatarCentavos(dito)}; devido ${emInteiros(devido)}`
      // Das folgas trabalhadas diz quantas horas foram, e não quanto valem.
      const disse = bate(dito) || !!mudouDepois?.folgas
      balanco.anotar('Acerto já pago', bate(pago) ? 'certas' : disse ? 'abertas' : 'erradas', oQue)
    }

    const acertos = ({ id, saida }: Vida): Ato[] =>
      saida
        ? [
            {
              dia: somarDias(saida.dia, 2),
              fazer: async () => conferirAcerto(id, saida, await tesouraria.acertar(id, saida)),
            },
            {
              dia: prazoDoAcerto(saida),
              async fazer() {
                const refeito = await tesouraria.pagarAcerto(id, saida)
                if (refeito) await conferirAcerto(id, saida, refeito)
              },
            },
            { dia: somarDias(saida.dia, 55), fazer: () => conferirTermoPago(id, saida) },
          ]
        : []
    escritorio.marcar(
      ...vidas.flatMap(marcarFerias),
      ...vidas.flatMap(acertos),
      ...soODia.map(troca => ({ dia: troca.sabe, fazer: () => trocarSoODia(casa, troca.id, troca) })),
      ...permutas.map(({ quem, dias, sabe }) => ({
        dia: sabe,
        async fazer() {
          if (!(await trocarPlantao(casa, quem, dias))) throw new Error(`${quem}: a tela não deixa trocar ${dias}`)
        },
      })),
      ...desmarcadas.map(({ id, ferias, desmarca }) => ({
        dia: somarDias(ferias.inicio, -32),
        async fazer() {
          const feriasId = await tesouraria.marcarFerias(id, ferias)
          escritorio.marcar({ dia: desmarca, fazer: () => updateItem('ferias', feriasId, { status: CANCELADA }) })
        },
      })),
    )

    function conferirFolha({ id }: Vida, mes: Mes, linhas: readonly LinhaDaFolhaFechada[]) {
      const r = linhas.find(({ funcionarioId }) => funcionarioId === id)?.r
      const pago = { Líquido: r?.liquido, INSS: r?.inss, IRRF: r?.irrf, FGTS: r?.fgts }
      const lancados = r?.lancamentos.map(({ natureza, valorCentavos }) => `${natureza} ${valorCentavos}`)
      const devido = contas.get(id)!.folha(mes, hoje(), `${proximaCompetencia(mes)}-05`)
      comparar(id, devido, pago, { ...r, avisos: '', lancamentos: lancados })
      const do13 = somaDe(r?.lancamentos.filter(um => um.natureza === 'decimoAnterior') ?? [], um => um.valorCentavos)
      pagouSalario(id, (r?.baseInssCentavos ?? 0) - do13)
    }

    async function fecharFolha(mes: Mes) {
      // Às vezes não se espera pela folha para pagar o que ficou para trás.
      const pagarJa = sorte.chance(0.3)
      const { linhas, doMesAnterior } = await tesouraria.fecharFolha(mes, `${proximaCompetencia(mes)}-05`, pagarJa)
      await conferirComplementares()
      for (const vida of vidas) {
        const { admissao, registrada, saida } = vida
        if (saida?.dia.startsWith(mes) && prazoDoAcerto(saida) > hoje()) contas.get(vida.id)!.lancarNoTermo(hoje())
        if (registrada > hoje() || (saida && saida.dia.slice(0, 7) <= mes)) continue
        // A ficha fez-se com o mês da admissão já fechado.
        if (admissao < `${mes}-01` && registrada > `${mes}-02`) conferirFolha(vida, mesAnterior(mes), doMesAnterior)
        if (admissao.slice(0, 7) <= mes) conferirFolha(vida, mes, linhas)
      }
    }

    async function fecharParcela({ parcela, dia, pagaEm }: (typeof PARCELAS_DO_13)[number]) {
      const linhas = await tesouraria.fecharParcela(2026, parcela, pagaEm)
      for (const { id, registrada, saida } of vidas) {
        if (registrada > dia || (saida && somarDias(saida.dia, 2) <= dia)) continue
        const linha = linhas.find(({ funcionarioId }) => funcionarioId === id)
        const pago =
          parcela === 'primeira'
            ? { '13º, 1ª parcela': linha?.primeiraParcelaCentavos }
            : { '13º, 2ª parcela': linha?.segundaParcelaCentavos }
        comparar(id, contas.get(id)![parcela](dia), pago, { ...linha })
      }
    }

    for (const mes of mesesEntre(COMECA.slice(0, 7), ate.slice(0, 7))) {
      for (const uma of PARCELAS_DO_13.filter(({ dia }) => dia.startsWith(mes))) {
        await escritorio.viverAte(uma.dia)
        await fecharParcela(uma)
      }
      await escritorio.viverAte(`${proximaCompetencia(mes)}-02`)
      await fecharFolha(mes)
    }
    for (const [id, { centavos, pagamentos }] of salarios)
      if (pagamentos)
        comparar(id, contas.get(id)!.salariosDeTodos(hoje()), { 'Todos os salários': centavos }, {}, pagamentos)
  },
})
