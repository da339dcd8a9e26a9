import { type Dia, diaDaSemana, diasDoMes, type Mes, mesAnterior, mesesEntre, somarDias } from '@/data/calendario/dias'
import { ehDiaUtil } from '@/data/calendario/diasUteis'
import { hoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { saldoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import type { Fatura } from '@/faturamento/tipos'
import { MUNDO } from './mundos'
import { saltarPara, simular, type Vida } from './paraTestes'
import { abrirEscritorio, type Feita } from './recebimentos/escritorio'
import { criarClientes, MUNDOS } from './recebimentos/outrosMundos'
import { criarVerdade, type LinhaDoBanco } from './recebimentos/verdade'

/*
 * Seis meses do dinheiro que entra: clientes que pagam no dia, com atraso, juros, descontos ou outra retenção, várias faturas de uma vez ou
 * metade de uma, e um extrato por dia. Cada linha do banco paga uma dívida que aqui se sabe qual é. No fim do mês alguém resolve à mão o que
 * as telas não souberam.
 *
 *   DEIXA=1   ninguém resolve o que sobrou          CRIA=1   tenta-se "Criar um recebimento" onde a tela não propõe nada
 */
const { DEIXA, CRIA } = process.env
/** Noutros mundos, um ano em que ainda se retêm o PIS e a COFINS. */
const [COMECA, ATE, ATE_INTEIRA] =
  MUNDO === 'comum' ? ['2027-01-01', '2027-02', '2027-06'] : ['2026-02-01', '2026-03', '2026-04']

function oErro(
  { paga, clienteId }: LinhaDoBanco,
  { ids, passo, prevista }: Feita,
  donoDe: (id: string) => string | undefined,
) {
  if (!ids.length) return passo === 'criar um recebimento' && 'uma venda nova'
  const errada = ids.find(id => !paga.includes(id))
  if (!errada) return false
  if (prevista) return 'uma fatura por emitir'
  return donoDe(errada) === clienteId ? 'outra fatura do mesmo cliente' : 'a fatura de outro cliente'
}

async function viver({ casa, sorte, balanco, inteira }: Vida) {
  const { gravar, ler, rotina, servidor } = casa
  const [clientes, verdade, escritorio] = [
    criarClientes(sorte, inteira ? 'todos' : 'poucos'),
    criarVerdade(sorte),
    abrirEscritorio(casa),
  ]
  /** Das que ficaram para alguém pensar, as que têm à frente a fatura certa. */
  const apontadas = new Set<string>()
  const frases = new Map<string, string>()

  await gravar('config/faturamento', { auditoria: { ligada: false } })
  const impostos = { regimeTributario: 'presumido', issPct: 5 }
  await gravar('empresas/e', { nome: 'Guarda Serviços Ltda', cnpj: '11222333000181', ativo: true, ...impostos })
  await gravar('contas_financeiras/banco', { apelido: 'Movimento', empresaId: 'e', tipo: 'corrente', ativo: true })
  for (const { id, nome, cnpj, pagador, contratos, retencoes } of clientes) {
    const cobranca = pagador?.clienteId && { pagadorClienteId: pagador.clienteId }
    await gravar(`clientes/${id}`, { nome, cnpj, email: `${id}@cliente.example`, ...(cobranca && { cobranca }) })
    for (const { id: contrato, valorCentavos, diaVencimento } of contratos) {
      const termos = {
        valorMensalCentavos: valorCentavos,
        diaVencimento,
        vigenciaInicio: `${mesAnterior(COMECA.slice(0, 7))}-01`,
      }
      await escritorio.contratar({ id: contrato, clienteId: id, ...termos, ...(retencoes && { retencoes }) })
    }
  }

  async function faturar(mes: Mes) {
    const contratos = await ler<Parameters<typeof escritorio.medir>[0]>('contratos')
    for (const contrato of contratos)
      if (clientes.some(({ id, medido }) => medido && id === contrato.clienteId))
        await escritorio.medir(contrato, mes, sorte.um([0, 0, 0, 1, 2, 3]))
    const emitidas = await escritorio.emitir(mes)
    for (const cliente of clientes) {
      const dele = emitidas.filter(({ clienteId, numero }) => clienteId === cliente.id && numero)
      const faltam = cliente.contratos.length - dele.length
      if (faltam) balanco.anotar('meses por emitir', 'erradas', `${cliente.nome}, ${mes}: faltam ${faltam}`)
      const novas = dele.filter(({ id }) => !verdade.devidas.has(id)).map(comoDevida)
      if (novas[0]) verdade.cobrar(cliente, novas)
    }
    verdade.pagarOsGrupos()
  }

  async function importar(ate: Dia) {
    const novas = verdade.chegaramAte(ate)
    if (novas[0]) await escritorio.importar(novas, ate)
  }

  async function conciliar() {
    await escritorio.conciliar((fitid, ids) => verdade.quitar(verdade.chegadas.get(fitid)!, ids))
    if (CRIA) await escritorio.criarRecebimentos(fitid => verdade.chegadas.get(fitid)!.clienteId)
  }

  async function fecharOMes(mes: Mes, ultimo: boolean) {
    const dia = diasDoMes(mes).at(-1)!
    await saltarPara(casa, dia, '20:00')
    if (!DEIXA || ultimo) {
      await importar(dia)
      await conciliar()
      for (const { linha, tela, frase, aponta } of await escritorio.porPensar()) {
        const verdadeira = verdade.chegadas.get(linha.fitid)!
        const { paga } = verdadeira
        if (aponta.some(id => paga.includes(id))) apontadas.add(linha.fitid)
        else frases.set(linha.fitid, frase)
        if (DEIXA) continue
        await escritorio.resolverAMao(tela, linha, paga)
        verdade.quitar(verdadeira, paga)
      }
    }
    await verOsPortais()
  }

  /** Ninguém deve ler no portal que ainda deve um mês que já pagou há uma semana. */
  async function verOsPortais() {
    const pagas = new Map([...verdade.chegadas.values()].flatMap(um => um.paga.map(id => [id, um])))
    for (const { id, nome } of clientes)
      for (const faturaId of await escritorio.cobradasNoPortal(id)) {
        const [linha, quitadaEm] = [pagas.get(faturaId), verdade.devidas.get(faturaId)?.quitadaEm]
        const feita = linha && escritorio.feitas.get(linha.fitid)
        if (quitadaEm && quitadaEm < somarDias(hoje(), -7) && feita && !feita.ids.includes(faturaId))
          balanco.anotar('no portal', 'acusacoes', `${nome} pagou ${faturaId} em ${quitadaEm}, e ainda se lhe pede`)
      }
  }

  /** De quem pagou tudo, e cuja linha se fez como a tela propunha, nada se pede mais. */
  function conferirOQueAindaSePede(faturas: readonly Fatura[]) {
    for (const fatura of faturas) {
      const resta = fatura.status === 'Emitida' ? saldoDaFatura(fatura) : 0
      const linhas = [...verdade.chegadas.values()].filter(um => um.paga.includes(fatura.id))
      const deveAinda = !linhas[0] || linhas.some(um => /desconto|metade|duas vezes/.test(um.como))
      if (!resta || deveAinda || !verdade.devidas.get(fatura.id)?.quitadaEm) continue
      const feitas = linhas.map(um => escritorio.feitas.get(um.fitid))
      if (!feitas.every(um => um?.ids.includes(fatura.id) && um.passo !== 'à mão')) continue
      const [pedem, de] = [resta, fatura.valorCentavos].map(formatarCentavos)
      const oQue = `${fatura.id}: ${pedem} de ${de}, ${linhas[0]!.como}, por ${feitas[0]!.passo}`
      balanco.anotar('o resto que ainda se pede', 'erradas', oQue, resta)
    }
  }

  const meses = mesesEntre(COMECA.slice(0, 7), inteira ? ATE_INTEIRA : ATE)
  for (const mes of meses) {
    const uteis = diasDoMes(mes).filter(dia => ehDiaUtil(dia))
    const emiteEm = uteis[sorte.inteiro(0, 4)]
    verdade.entrarDeFora(mes)
    await saltarPara(casa, `${mes}-01`, '06:00')
    await rotina('faturarOMes')
    await servidor.gatilhos.esperar()
    for (const dia of uteis) {
      await saltarPara(casa, dia, '08:00')
      await importar(somarDias(dia, -1))
      if (diaDaSemana(dia) === 1) await conciliar()
      await saltarPara(casa, dia, '10:00')
      if (dia === emiteEm) await faturar(mesAnterior(mes))
    }
    await fecharOMes(mes, mes === meses.at(-1))
  }

  const faturas = await ler<Fatura>('faturas')
  conferirOQueAindaSePede(faturas)
  const donos = new Map(faturas.map(({ id, clienteId }) => [id, clienteId]))
  for (const linha of verdade.chegadas.values()) {
    const { fitid, data, valorCentavos, memo, como, paga } = linha
    const feita = escritorio.feitas.get(fitid)
    const oQue = `${data} ${formatarCentavos(valorCentavos)} "${memo}" paga ${paga.join(' e ') || 'de novo'}`
    if (!feita || feita.passo === 'à mão') {
      balanco.anotar(
        como,
        'abertas',
        `${oQue}${apontadas.has(fitid) ? ', e a tela aponta-a' : `: ${frases.get(fitid)}`}`,
      )
      continue
    }
    const erro = oErro(linha, feita, id => donos.get(id))
    balanco.anotar(
      como,
      erro ? 'erradas' : 'certas',
      `${oQue}; ${feita.passo} quitou ${feita.ids.join(' e ')}: ${erro}`,
      erro ? valorCentavos : 0,
    )
  }
}

const comoDevida = (fatura: Fatura) => ({
  id: fatura.id,
  clienteId: fatura.clienteId,
  brutoCentavos: fatura.valorCentavos,
  devidoCentavos:
    fatura.status === 'Emitida' ? saldoDaFatura(fatura) : (fatura.retencoes?.liquidoCentavos ?? fatura.valorCentavos),
  vence: fatura.dataVencimento!,
})

simular({ nome: 'recebimentos', comeca: COMECA, viver, toleradas: 0.03, mundos: MUNDOS })
