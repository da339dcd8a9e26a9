import { diaDaSemana, type Mes, mesAnterior, mesesEntre, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { MUNDO } from './mundos'
import { viverOsCaixas } from './pagamentos/caixas'
import { abrirConciliador } from './pagamentos/conciliador'
import { custoAMais, lerEstados, oErro, oQueDevem } from './pagamentos/conferencia'
import { viverAsContas } from './pagamentos/contas'
import { abrirEscritorio } from './pagamentos/escritorio'
import { viverAGente } from './pagamentos/gente'
import { AS_CONTAS, criarMundo } from './pagamentos/mundo'
import { criarVerdade } from './pagamentos/verdade'
import { saltarPara, simular, type Vida } from './paraTestes'

/*
 * Meses do dinheiro que sai de duas empresas, por três bancos, um cartão e um caixa. Tudo o que sai devia-se a alguém, e quase tudo já está
 * nos livros quando o extrato chega: cada linha tem de se ligar ao que paga, e nenhuma de virar um segundo custo.
 */

const COMUM = MUNDO === 'comum'
const SO_FOLHA = MUNDO === 'folha'
const COMECA = '2026-02-27'
/** O custo que um mês pode mostrar a mais, ou a menos, pelo que ficou por resolver. */
const FOLGA_DO_MES = 0.02

async function viver({ casa, sorte, balanco, inteira }: Vida) {
  const { ler, rotina } = casa
  const meses = mesesEntre('2026-03', SO_FOLHA ? '2026-04' : !inteira ? '2026-03' : COMUM ? '2026-08' : '2026-05')
  const ultimoDia = `${proximaCompetencia(meses.at(-1)!)}-12`
  const [quantasPessoas, avulsasPorMes] = inteira ? [SO_FOLHA ? 30 : 44, 9] : [12, 4]
  const mundo = criarMundo(sorte, { meses, ultimoDia, quantasPessoas, avulsasPorMes })
  const verdade = criarVerdade()
  const escritorio = await abrirEscritorio(casa, mundo)
  const peca = { sorte, mundo, verdade, escritorio, casa, gravar: casa.gravar }
  if (!SO_FOLHA) {
    await viverAsContas(peca)
    viverOsCaixas(peca)
  }
  if (MUNDO !== 'contas') await viverAGente(peca)
  const conciliador = abrirConciliador(casa, mundo, escritorio, verdade)

  async function conferirOMes(mes: Mes) {
    const { aMais, foi } = await custoAMais(casa, verdade, mes)
    const certo = Math.abs(aMais) <= foi * FOLGA_DO_MES
    const oQue = `${mes} mostra ${formatarCentavos(aMais)} a mais de ${formatarCentavos(foi)}`
    balanco.anotar('custo do mês', certo ? 'certas' : 'erradas', oQue, aMais)
  }

  const conferidos = new Set<Mes>()
  for (let dia = `${meses[0]}-01`; dia <= somarDias(ultimoDia, 3); dia = somarDias(dia, 1)) {
    await saltarPara(casa, dia, '06:00')
    if (dia.endsWith('-01')) await rotina('lancarContasFixas')
    for (const { hora, fazer } of verdade.tarefasDe(dia)) {
      await saltarPara(casa, dia, hora)
      await fazer()
    }
    if (diaDaSemana(dia) !== 1) continue
    await saltarPara(casa, dia, '17:30')
    for (const contaId of AS_CONTAS) {
      const [de, ate] = [somarDias(dia, -16), somarDias(dia, -1)]
      const linhas = verdade.linhas.filter(um => um.contaId === contaId && um.data >= de && um.data <= ate)
      if (linhas[0]) await conciliador.conciliar(contaId, linhas, { de, ate })
    }
    const mes = mesAnterior(dia.slice(0, 7))
    if (Number(dia.slice(8)) < 14 || !meses.includes(mes) || conferidos.has(mes)) continue
    conferidos.add(mes)
    await conferirOMes(mes)
  }

  const [estados, despesas] = [await lerEstados(casa), mapaPorId(await ler<Despesa>('despesas'))]
  const devem = oQueDevem(verdade, estados, despesas)
  for (const { fitid, data, valorCentavos, memo } of verdade.linhas) {
    if (data > ultimoDia) continue
    const [linha, deve] = [estados.get(fitid), devem.get(fitid)!]
    const oQue = `${data} ${formatarCentavos(valorCentavos)} "${memo}"`
    if (linha?.estado === 'pendente') {
      balanco.anotar(deve.oQue, 'abertas', `${oQue}: ${conciliador.ditas.get(fitid)}`)
      continue
    }
    const erro = linha ? oErro(deve, linha, despesas) : 'sumiu'
    const porque = `${oQue}, por ${conciliador.passos.get(fitid)}: ${erro}`
    balanco.anotar(deve.oQue, erro ? 'erradas' : 'certas', porque, erro ? valorCentavos : 0)
  }
}

simular({ nome: 'pagamentos', comeca: COMECA, viver, toleradas: 0.01, mundos: ['folha', 'contas'] })
