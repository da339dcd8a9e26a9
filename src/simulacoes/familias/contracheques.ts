import { type Dia, type Mes, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { criarAgenda, type Vida } from '../paraTestes'
import type { TabelasEm } from '../salarios/contas'
import { bancoAberto, prazoDoAcerto } from '../salarios/mundo'
import { abrirTesouraria, PARCELAS_DO_13 } from '../salarios/pagamentos'
import { abrirDp } from './escritorio'
import { contasDe, type Familia, sabeDaLicenca } from './verdade'

const SEGUNDA_PARCELA = '13º, 2ª parcela'

/** Cada verba arredonda-se por si: as de um termo são muitas, e as diferenças de meses atrás também. */
const ARREDONDAMENTO = 6
const COM_MUITAS_VERBAS = 8

/** Sem o que é nulo, e os centavos inteiros. */
export const enxuto = (dados: object) =>
  JSON.stringify(dados, (_, v) => (typeof v === 'number' ? Math.round(v) || undefined : (v ?? undefined)))

interface Ano {
  meses: readonly Mes[]
  tabelasEm?: TabelasEm
  /** Antes de se confirmar uma saída. */
  aoSair?: (f: Familia) => Promise<void>
}

/** Marca na agenda o que acontece a cada família, e cada pagamento, ao lado do que a lei manda pagar. */
export async function marcarContracheques(
  { casa, balanco }: Vida,
  familias: readonly Familia[],
  { meses, tabelasEm, aoSair }: Ano,
) {
  const comeca = hoje()
  const tesouraria = abrirTesouraria(casa)
  const dp = await abrirDp(casa, familias)
  const contas = new Map(familias.map(f => [f.id, contasDe(f, tabelasEm)]))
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
        ARREDONDAMENTO + (f.salario.length > 1 ? COM_MUITAS_VERBAS : 0) + (assunto === 'Acerto' ? COM_MUITAS_VERBAS : 0)
      const bate = Math.abs(certo - centavos) <= tolera
      // A pensão que abate o imposto do 13º sem se tirar dele diz-se a quem o fecha, que decide.
      const dita = assunto === SEGUNDA_PARCELA && Math.abs(certo + pelaPensao - centavos) <= tolera
      const oQue = `${quem}, ${hoje()}: ${formatarCentavos(centavos)} em vez de ${formatarCentavos(certo)}; ${enxuto({ f, devido, como })}`
      balanco.anotar(assunto, bate ? 'certas' : dita ? 'abertas' : 'erradas', oQue, bate ? 0 : certo - centavos)
    }
  }

  for (const f of familias) {
    const { id, admissao, salario, gratificacoes = [], faltas = [], licenca, ferias = [], saida } = f
    if (admissao <= comeca) await dp.admitir(f)
    else marcar(admissao, '09:00', () => dp.admitir(f))
    for (const mudanca of salario.slice(1)) marcar(mudanca.sabe, '10:00', () => dp.mudarSalario(f, mudanca))
    for (const mudanca of gratificacoes) marcar(mudanca.sabe, '10:00', () => dp.mudarGratificacao(f, mudanca))
    for (const dia of faltas) marcar(somarDias(dia, 1), '10:00', () => dp.faltar(f, dia))
    if (licenca) marcar(sabeDaLicenca(f), '10:00', () => dp.licenciar(f))
    for (const umas of ferias)
      marcar(somarDias(umas.inicio, -33), '11:00', async () => {
        const feriasId = await tesouraria.marcarFerias(id, umas)
        marcar(bancoAberto(somarDias(umas.inicio, -3)), '11:00', async () => {
          const valores = await tesouraria.pagarFerias(id, feriasId)
          comparar(id, contas.get(id)!.pagarFerias(umas, hoje()), { Férias: valores.liquidoCentavos }, valores)
        })
      })
    if (saida)
      marcar(somarDias(saida.dia, 2), '14:00', async () => {
        await aoSair?.(f)
        const { liquidoCentavos, verbas } = await tesouraria.acertar(id, saida)
        comparar(id, contas.get(id)!.acerto(hoje(), prazoDoAcerto(saida)), { Acerto: liquidoCentavos }, verbas)
      })
  }

  for (const mes of meses) {
    const seguinte = proximaCompetencia(mes)
    if (familias.some(f => f.adiantamento)) marcar(`${mes}-19`, '15:00', () => dp.pagarAdiantamento(mes))
    // A 2 de janeiro ainda ninguém voltou das festas.
    marcar(`${seguinte}-${seguinte.endsWith('-01') ? '04' : '02'}`, '15:00', async () => {
      const { linhas } = await tesouraria.fecharFolha(mes, `${seguinte}-05`)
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
      for (const { id, admissao, saida } of familias) {
        // Quem saiu na véspera, e só depois se soube, ainda a recebe.
        if (admissao > dia || (saida && somarDias(saida.dia, 2) <= dia)) continue
        const linha = linhas.find(({ funcionarioId }) => funcionarioId === id)
        const pago =
          parcela === 'primeira'
            ? { '13º, 1ª parcela': linha?.primeiraParcelaCentavos }
            : { [SEGUNDA_PARCELA]: linha?.segundaParcelaCentavos, 'FGTS do 13º': linha?.fgtsCentavos }
        comparar(id, contas.get(id)![parcela](hoje()), pago, { ...linha })
      }
    })
  return { marcar, dp, viverTudo: agenda.viverTudo }
}
