import { type Dia, diasEntre, type Mes, somarDias } from '@/data/calendario/dias'
import { proximoDiaUtil } from '@/data/calendario/diasUteis'
import { hoje } from '@/data/calendario/fuso'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { MUNDO } from '../mundos'
import { type Habito, sortear } from './mundo'
import { type Cliente, dinheiroDeFora, textoDoBanco } from './outrosMundos'

/* O que cada cliente deve, quando e como o paga, e a que fatura pertence cada linha do banco. Não pergunta nada ao sistema. */

export interface Devida {
  id: string
  clienteId: string
  brutoCentavos: number
  /** Já sem o que o cliente retém. */
  devidoCentavos: number
  vence: Dia
  quitadaEm?: Dia
}

export interface LinhaDoBanco {
  fitid: string
  data: Dia
  valorCentavos: number
  memo: string
  /** Em branco, no que não vem de um cliente. */
  clienteId: string
  /** As faturas que paga; nenhuma, se o cliente pagou duas vezes. */
  paga: string[]
  como: string
  boletos?: true
}

/** Dois por cento de multa, e um por cento de juros ao mês. */
const comMultaEJuros = (centavos: number, dias: number) =>
  centavos + Math.round(centavos * 0.02) + Math.round((centavos * dias) / 3_000)

const TARIFA_DO_BOLETO = 2_49

/** O que o cliente transfere: o bruto sem o que ele de fato retém. */
const oQuePaga = ({ retem }: Cliente, { brutoCentavos: bruto, devidoCentavos }: Devida) =>
  retem ? bruto - somaDe(retem, pct => Math.round((bruto * pct) / 100)) : devidoCentavos

interface DoGrupo {
  cliente: Cliente
  uma: Devida
}

export function criarVerdade(sorte: Sorteio) {
  const devidas = new Map<string, Devida>()
  const porVir: LinhaDoBanco[] = []
  const chegadas = new Map<string, LinhaDoBanco>()
  const resolvidas = new Set<string>()
  /** As que o cliente vai pagar com a seguinte. */
  const seguradas = new Map<string, Devida[]>()
  /** As que ainda se pagam juntas. */
  const doGrupo: DoGrupo[] = []

  const entrar = (linha: Omit<LinhaDoBanco, 'fitid'>) =>
    void porVir.push({ fitid: `F${String(porVir.length + 1).padStart(6, '0')}`, ...linha })

  /** O banco credita os boletos de um dia numa soma só, já sem a tarifa de cada um. */
  function creditarBoleto(boleto: Pick<LinhaDoBanco, 'data' | 'paga' | 'valorCentavos' | 'clienteId'>) {
    const valorCentavos = boleto.valorCentavos - TARIFA_DO_BOLETO
    const doDia = porVir.find(um => um.data === boleto.data && um.boletos)
    if (!doDia) {
      const memo = `LIQUIDACAO COBRANCA ${sorte.digitos(6)}`
      return entrar({ ...boleto, valorCentavos, memo, como: 'um boleto, menos a tarifa', boletos: true })
    }
    doDia.valorCentavos += valorCentavos
    doDia.paga.push(...boleto.paga)
    doDia.como = 'vários boletos, menos a tarifa'
  }

  function transferir(cliente: Cliente, quando: Dia, paga: string[], valorCentavos: number, como: string) {
    const linha = { data: proximoDiaUtil(quando), paga, valorCentavos, clienteId: cliente.id }
    if (MUNDO === 'boletos' && cliente.banco === 'boleto') return creditarBoleto(linha)
    entrar({ ...linha, memo: textoDoBanco(cliente, linha.data, sorte), como })
  }

  function pagarUma(cliente: Cliente, fatura: Devida, dia: Dia, habito: Habito) {
    const { id, brutoCentavos: bruto, vence } = fatura
    const devido = oQuePaga(cliente, fatura)
    const atraso = diasEntre(vence, dia)!
    const comoSempre = typeof habito === 'number' ? `${habito} dias depois` : 'no dia'
    const naNota = devido === fatura.devidoCentavos
    const certa = () => transferir(cliente, dia, [id], devido, naNota ? comoSempre : 'reteve outros tributos')
    const como = sortear(sorte, [
      ['certo', 72],
      ['centavos', 4],
      ['desconto', 5],
      ['metade', 4],
      ['duas vezes', 2],
      ['outra retenção', 5],
      ['com a seguinte', cliente.contratos[1] ? 0 : 4],
      ['juros', atraso > 2 ? 30 : 0],
    ])
    switch (como) {
      case 'certo':
        return certa()
      case 'centavos':
        return transferir(cliente, dia, [id], devido - sorte.inteiro(1, 99), 'centavos a menos')
      case 'desconto': {
        const menos = sorte.um([sorte.inteiro(120, 900) * 100, Math.round((devido * sorte.inteiro(1, 6)) / 100)])
        return transferir(cliente, dia, [id], devido - menos, 'desconto sem avisar')
      }
      case 'outra retenção': {
        const outra = devido - Math.round(bruto * sorte.um([0.01, 0.0465, 0.05, 0.11]))
        return transferir(cliente, dia, [id], bruto !== devido && sorte.chance(0.5) ? bruto : outra, como)
      }
      case 'juros':
        // Dois em cada três pedem o valor atualizado; os outros fazem a sua conta.
        return sorte.chance(0.67)
          ? transferir(cliente, dia, [id], comMultaEJuros(devido, atraso), 'com a multa e os juros')
          : transferir(cliente, dia, [id], Math.round(devido * (1.02 + atraso / 2_000)), 'com juros de cabeça')
      case 'com a seguinte':
        return void seguradas.set(cliente.id, [fatura])
      case 'metade': {
        const metade = Math.floor(devido / 2)
        transferir(cliente, dia, [id], metade, 'metade agora')
        return transferir(cliente, somarDias(dia, sorte.inteiro(7, 20)), [id], devido - metade, 'metade depois')
      }
      case 'duas vezes':
        certa()
        return transferir(cliente, somarDias(dia, sorte.inteiro(1, 6)), [], devido, 'pago duas vezes')
    }
  }

  /** O cliente recebeu estas faturas, e paga-as de uma vez. */
  function decidir(cliente: Cliente, novas: readonly Devida[]) {
    const habito =
      cliente.habito === 'varia' || sorte.chance(0.2)
        ? sortear<Habito>(sorte, [
            ['no dia', 55],
            [3, 18],
            [10, 12],
            [25, 10],
            [40, 5],
          ])
        : cliente.habito
    const atraso = typeof habito === 'number' ? habito + sorte.inteiro(-1, 1) : -sorte.inteiro(0, 2)
    const todas = [...(seguradas.get(cliente.id) ?? []), ...novas]
    seguradas.delete(cliente.id)
    const ultima = novas
      .map(({ vence }) => vence)
      .sort()
      .at(-1)!
    const dia = [somarDias(ultima, atraso), hoje()].sort().at(-1)!
    if (!todas[1]) return pagarUma(cliente, todas[0]!, dia, habito)
    transferir(
      cliente,
      dia,
      todas.map(({ id }) => id),
      somaDe(todas, um => oQuePaga(cliente, um)),
      'várias de uma vez',
    )
  }

  /**
   * Duas do mesmo cliente e valor são a mesma dívida: quem quita a mais antiga fez bem, e a outra fica para a linha dela. `ids` são
   * todas as que esta linha quitou.
   */
  function aceitarEmVezDaSua(linha: LinhaDoBanco, id: string, ids: readonly string[]) {
    const outra = devidas.get(id)
    if (!outra || linha.paga.includes(id)) return
    const { clienteId, devidoCentavos, vence } = outra
    // Quem pagou duas vezes a dever duas pagou as duas: a mais é a linha que vier por essa.
    const deviaAMais = clienteId === linha.clienteId && devidoCentavos === linha.valorCentavos && vence <= linha.data
    if (!linha.paga[0] && deviaAMais) {
      const dela = porVir.find(({ paga, fitid }) => paga[0] === id && !paga[1] && !resolvidas.has(fitid))
      if (dela) dela.paga = []
      linha.paga = [id]
      outra.quitadaEm = linha.data
      return
    }
    const certa = linha.paga
      .map(um => devidas.get(um)!)
      .find(
        um =>
          !ids.includes(um.id) &&
          um.clienteId === clienteId &&
          um.devidoCentavos === devidoCentavos &&
          vence <= um.vence,
      )
    if (!certa) return
    const trocar = (um: string) => (um === certa.id ? id : um === id ? certa.id : um)
    linha.paga = linha.paga.map(trocar)
    for (const uma of porVir) if (!resolvidas.has(uma.fitid)) uma.paga = uma.paga.map(trocar)
    ;[certa.quitadaEm, outra.quitadaEm] = [outra.quitadaEm, certa.quitadaEm]
  }

  return {
    devidas,
    chegadas,

    /** As de um grupo: um Pix por todas as que vencem no mesmo dia, ou um por cada uma. */
    pagarOsGrupos() {
      const porDia = agruparPor(doGrupo.splice(0), ({ cliente, uma }) => `${cliente.grupo} ${uma.vence}`)
      for (const juntas of porDia.values()) {
        const [{ cliente, uma }] = juntas as [DoGrupo]
        const dia = [somarDias(uma.vence, sorte.inteiro(-1, 4)), hoje()].sort().at(-1)!
        const pagas = juntas.map(um => ({ ...um, centavos: oQuePaga(um.cliente, um.uma) }))
        const ids = juntas.map(um => um.uma.id)
        if (ids[1] && sorte.chance(0.5))
          transferir(
            cliente,
            dia,
            ids,
            somaDe(pagas, um => um.centavos),
            'um Pix por vários clientes',
          )
        else for (const um of pagas) transferir(um.cliente, dia, [um.uma.id], um.centavos, 'outro CNPJ paga cada uma')
      }
    },

    entrarDeFora(mes: Mes) {
      for (const { dia, ...linha } of dinheiroDeFora(sorte)) {
        const data = proximoDiaUtil(`${mes}-${String(dia).padStart(2, '0')}`)
        entrar({ ...linha, data, paga: [], clienteId: '' })
      }
    },

    cobrar(cliente: Cliente, novas: readonly Devida[]) {
      for (const uma of novas) devidas.set(uma.id, uma)
      if (cliente.grupo) return void doGrupo.push(...novas.map(uma => ({ cliente, uma })))
      if (novas[1] && sorte.chance(0.5)) decidir(cliente, novas)
      else for (const uma of novas) decidir(cliente, [uma])
    },

    /** As linhas que o banco já tem, e ainda não se importaram. */
    chegaramAte(dia: Dia): LinhaDoBanco[] {
      const novas = porVir.filter(({ fitid, data }) => data <= dia && !chegadas.has(fitid))
      for (const linha of novas) {
        chegadas.set(linha.fitid, linha)
        if (linha.como !== 'metade agora') for (const id of linha.paga) devidas.get(id)!.quitadaEm = linha.data
      }
      return novas
    },

    /** O escritório quitou estas faturas com a linha. */
    quitar(linha: LinhaDoBanco, ids: readonly string[]) {
      resolvidas.add(linha.fitid)
      for (const id of ids) aceitarEmVezDaSua(linha, id, ids)
    },
  }
}

export type Verdade = ReturnType<typeof criarVerdade>
