import { linhasDoRelatorio } from '@/almoxarifado/dados/linhasDoRelatorio'
import { chaveDaLinha } from '@/almoxarifado/saldos/saldo'
import type { DocumentoDoAlmoxarifado } from '@/almoxarifado/tiposDoMaterial'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { conforme } from '../mundos'
import type { Marcar, Vida } from '../paraTestes'
import { type Atos, naPrateleira } from './atos'
import type { Balcao, Linha } from './balcao'
import { type Compras, type Encomendada, FORNECEDOR } from './compras'
import { CENTRAL, ITENS, type Item, LOCAIS, POSTOS, SUL } from './mundo'
import type { Verdade } from './verdade'

/* O que chega do fornecedor, o que se gasta nos postos, o que some, e quem conta. */

interface Pecas {
  vida: Vida
  balcao: Balcao
  compras: Compras
  verdade: Verdade
  atos: Atos
  marcar: Marcar
}

interface Pedido {
  compraId: string
  item: Item
  preco: number
  faltam: Encomendada[]
  /** O que já se deve ao fornecedor. */
  devidoCentavos: number
}

const tamanhosDe = ({ grade }: Item) => grade ?? [null]
const EM_REPOSICAO = 14

export function criarPrateleiras({ vida, balcao, compras, verdade, atos, marcar }: Pecas) {
  const { sorte, balanco } = vida
  const pedidos: Pedido[] = []
  let notas = 4000
  /** Por item, o custo médio do que entrou, com o que então constava. */
  const custos = new Map<string, number>()
  /** O mesmo, com o que de facto havia: é o que fica, se o engano se corrige e uma compra se estorna. */
  const custosCorrigidos = new Map<string, number>()

  /** O que se gastou em cada posto, pelo que então custava. */
  const gastos = new Map<string, number>()

  const linhasDaCasa = ITENS.flatMap(item => tamanhosDe(item).map(tamanho => ({ itemId: item.id, tamanho })))
  const somar = (itemId: string, quanto: (lugar: string) => number) =>
    linhasDaCasa
      .filter(linha => linha.itemId === itemId)
      .flatMap(linha => LOCAIS.map(localId => quanto(naPrateleira(localId, linha))))
      .reduce((soma, um) => soma + um, 0)

  function comprar(itemId: string, quantidade: number, preco: number) {
    for (const [medios, quanto] of [
      [custos, verdade.consta],
      [custosCorrigidos, verdade.ha],
    ] as const) {
      const havia = Math.max(0, somar(itemId, quanto))
      const medio = medios.get(itemId) ?? preco
      medios.set(itemId, (havia * medio + quantidade * preco) / (havia + quantidade))
    }
  }

  /** Ao balcão, com a nota na mão, de quem não sabe do pedido. */
  const darEntrada = ({ item, preco }: Pedido, chegaram: readonly Encomendada[], notaFiscal: string) =>
    balcao.escrever({
      ...{ tipo: 'entrada', localId: CENTRAL, fornecedorId: FORNECEDOR, notaFiscal },
      linhas: chegaram.map(linha => ({ ...linha, itemId: item.id, custoCentavos: preco })),
    })

  /** A mesma nota entrou duas vezes, e a tela diz qual se estorna. */
  async function desfazerUm(frases: readonly string[], deAgora: string) {
    const frase = frases.find(uma => uma.includes('já deu entrada'))
    const numero = /MAT-\d+/.exec(frase ?? '')?.[0]
    if (!frase || !numero) return
    const outro = (await vida.casa.ler<{ numero: string }>('almox_documentos')).find(um => um.numero === numero)!
    await balcao.estornar(frase.includes('estorne este') ? deAgora : outro.id)
  }

  async function chegar(pedido: Pedido, ultima: boolean) {
    const { compraId, item, preco, faltam } = pedido
    const chegaram = faltam.flatMap(({ tamanho, quantidade }) => {
      const vieram = ultima ? quantidade : sorte.inteiro(0, quantidade)
      return vieram ? { tamanho, quantidade: vieram } : []
    })
    if (!chegaram.length) return
    const quantos = chegaram.reduce((soma, { quantidade }) => soma + quantidade, 0)
    comprar(item.id, quantos, preco)
    pedido.devidoCentavos += quantos * preco
    pedido.faltam = faltam.flatMap(linha => {
      const resta = linha.quantidade - (chegaram.find(um => um.tamanho === linha.tamanho)?.quantidade ?? 0)
      return resta ? { ...linha, quantidade: resta } : []
    })
    for (const linha of chegaram)
      verdade.mover(naPrateleira(CENTRAL, { itemId: item.id, tamanho: linha.tamanho }), linha.quantidade)
    const nota = String(++notas)
    const antes = sorte.chance(0.12) ? await darEntrada(pedido, chegaram, nota) : null
    const { recebimentos } = await compras.lerCompra(compraId)
    const avisos = await compras.receber(compraId, chegaram, nota)
    const daCompra = `compra_${compraId}_${recebimentos.length}`
    if (antes) return desfazerUm(avisos, daCompra)
    if (!sorte.chance(0.08)) return
    const { id, paraConferir = [] } = await darEntrada(pedido, chegaram, nota)
    await desfazerUm(paraConferir, id)
  }

  async function encomendar(item: Item, faltam: Encomendada[]) {
    const preco = Math.round((item.preco * sorte.inteiro(90, 112)) / 100)
    const total = faltam.reduce((soma, { quantidade }) => soma + quantidade * preco, 0)
    const compraId = await compras.encomendar(item, faltam, total)
    const pedido: Pedido = { compraId, item, preco, faltam, devidoCentavos: 0 }
    pedidos.push(pedido)
    const dias = sorte.inteiro(2, 9)
    if (sorte.chance(0.5)) marcar(somarDias(hoje(), dias), '14:05', () => chegar(pedido, false))
    const desiste = sorte.chance(0.1)
    marcar(somarDias(hoje(), dias + sorte.inteiro(1, 12)), '14:35', async () => {
      await chegar(pedido, !desiste)
      if (desiste && pedido.faltam.length) await compras.concluirSemOResto(compraId)
      pedido.faltam = []
    })
  }

  /** À segunda-feira, do que a tela diz que está a acabar. */
  async function repor() {
    const { saldos } = await balcao.lerCadastro()
    for (const item of ITENS) {
      if (pedidos.some(pedido => pedido.item === item && pedido.faltam.length)) continue
      const porTamanho = saldos.get(item.id)?.porLocal[CENTRAL] ?? {}
      const faltam = tamanhosDe(item).flatMap(tamanho => {
        const quantidade = EM_REPOSICAO - Math.floor(porTamanho[tamanho ?? 'unico']?.saldo ?? 0)
        return quantidade > EM_REPOSICAO / 2 ? { tamanho, quantidade } : []
      })
      if (faltam.length) await encomendar(item, faltam)
    }
  }

  async function gastarNoPosto() {
    const [localId, postoId] = [sorte.um(LOCAIS), sorte.um(POSTOS)]
    const linhas = [
      { itemId: 'luva', tamanho: null, quantidade: sorte.inteiro(1, 4) },
      { itemId: 'sabao', tamanho: null, quantidade: sorte.inteiro(1, 9) / 2 },
    ].filter(linha => verdade.ha(naPrateleira(localId, linha)) >= linha.quantidade)
    const custou = linhas.reduce((soma, { itemId, quantidade }) => soma + quantidade * (custos.get(itemId) ?? 0), 0)
    gastos.set(postoId, (gastos.get(postoId) ?? 0) + custou)
    await atos.fazer({ tipo: 'saida', localId, destino: { tipo: 'posto', postoId }, motivo: 'uso', linhas })
  }

  async function mandarParaSul() {
    const linhas = linhasDaCasa.flatMap((linha): Linha | [] => {
      const [aqui, la] = LOCAIS.map(localId => verdade.ha(naPrateleira(localId, linha)))
      return la! < 3 && aqui! >= 4 ? { ...linha, quantidade: Math.floor(aqui! / 2) } : []
    })
    await atos.fazer({ tipo: 'transferencia', localId: CENTRAL, localDestinoId: SUL, linhas })
  }

  const algumaCom = (localId: string) => {
    const linhas = linhasDaCasa.filter(linha => verdade.ha(naPrateleira(localId, linha)) >= 2)
    return linhas.length ? sorte.um(linhas) : null
  }
  async function estragar() {
    const linha = algumaCom(CENTRAL)
    const perdida = { ...linha!, quantidade: sorte.inteiro(1, 2) }
    if (linha) await atos.fazer({ tipo: 'perda', localId: CENTRAL, motivo: 'dano', linhas: [perdida] })
  }
  /** Ninguém escreve nada. */
  async function sumir() {
    const localId = sorte.um(LOCAIS)
    const linha = algumaCom(localId)
    if (linha) verdade.mover(naPrateleira(localId, linha), -sorte.inteiro(1, 2), 0)
  }

  const valor = (itemId: string, quanto: number) => Math.round(quanto * (custos.get(itemId) ?? 0))

  /** Conta-se com o almoxarifado aberto, e decide-se no fim do dia, ou no seguinte. */
  async function contar(localId: string) {
    const { id, numero } = await balcao.abrirContagem(localId)
    const { linhas } = await balcao.lerContagem(id)
    const contadas = new Map<string, { em: number; achado: number; lugar: string; itemId: string }>()
    const digitar = async (parte: typeof linhas) => {
      const numeros = parte.map(({ itemId, tamanho }) => {
        const lugar = naPrateleira(localId, { itemId, tamanho })
        const certo = verdade.ha(lugar)
        const contado = certo >= 3 && sorte.chance(0.02) ? certo - 1 : certo
        contadas.set(chaveDaLinha({ itemId, tamanho }), { em: Date.now(), achado: contado, lugar, itemId })
        return { itemId, tamanho, contado }
      })
      await balcao.digitar(id, numeros)
    }
    const meio = Math.ceil(linhas.length / 2)
    await digitar(linhas.slice(0, meio))
    marcar(hoje(), '14:50', () => digitar(linhas.slice(meio)))
    const [dia, hora] = sorte.chance(0.6) ? [hoje(), '17:30'] : [somarDias(hoje(), sorte.inteiro(1, 4)), '08:20']
    marcar(dia, hora, async () => {
      const esperadas = new Map(
        Array.from(contadas, ([chave, { em, achado, lugar }]) => [
          chave,
          verdade.porExplicar(lugar, em) + achado - verdade.ha(lugar, em),
        ]),
      )
      const achadas = await balcao.concluirContagem(id)
      for (const [chave, { em, achado, lugar, itemId }] of contadas) {
        const [certa, dita] = [esperadas.get(chave)!, achadas.get(chave)!]
        const resposta = Math.abs(certa - dita) < 0.001 ? 'certas' : certa ? 'erradas' : 'acusacoes'
        const oQue = `${numero} ${hoje()} ${lugar}: diz ${dita}, e eram ${certa}`
        balanco.anotar('diferença na contagem', resposta, oQue, valor(itemId, certa - dita))
        verdade.contar(lugar, em, achado)
      }
      await conferir()
    })
  }

  /** O que consta em cada prateleira, e quanto vale. */
  async function conferir() {
    const { saldos } = await balcao.lerCadastro()
    for (const { id: itemId } of ITENS) {
      const saldo = saldos.get(itemId)
      for (const linha of linhasDaCasa.filter(um => um.itemId === itemId))
        for (const localId of LOCAIS) {
          const lugar = naPrateleira(localId, linha)
          const consta = saldo?.porLocal[localId]?.[linha.tamanho ?? 'unico']?.saldo ?? 0
          const devia = verdade.consta(lugar)
          const oQue = `${hoje()} ${lugar}: ${consta} em vez de ${devia}`
          const certa = Math.abs(consta - devia) < 0.001
          balanco.anotar('prateleira', certa ? 'certas' : 'erradas', oQue, valor(itemId, consta - devia))
        }
      const medio = saldo?.custoMedioCentavos ?? 0
      const [menor, maior] = [custos, custosCorrigidos].map(medios => medios.get(itemId) ?? 0).sort((a, b) => a - b)
      const [dito, de, ate] = [medio, menor!, maior!].map(um => formatarCentavos(Math.round(um)))
      const oQue = `${hoje()} ${itemId}: ${dito}, e era de ${de} a ${ate}`
      balanco.anotar('custo médio', medio >= 0.98 * menor! && medio <= 1.02 * maior! ? 'certas' : 'erradas', oQue)
    }
  }

  async function conferirContas() {
    for (const { compraId, item, devidoCentavos, faltam } of pedidos) {
      if (faltam.length) continue
      const { centavos, avisos } = await compras.contasDe(compraId)
      const certa = Math.abs(centavos - devidoCentavos) <= 5
      const oQue = `${item.nome}: ${formatarCentavos(centavos)} em vez de ${formatarCentavos(devidoCentavos)}`
      balanco.anotar('conta do fornecedor', certa ? 'certas' : 'erradas', oQue, certa ? 0 : centavos - devidoCentavos)
      if (avisos.length) balanco.anotar('aviso na conta', 'acusacoes', `${item.nome}: ${avisos.join(' ')}`)
    }
  }

  /** Quanto cada posto gastou, pelo relatório de consumo. */
  async function conferirConsumo() {
    const { itensPorId, saldos } = await balcao.lerCadastro()
    const lugares = { postoPorId: new Map(), clientePorId: new Map() }
    const documentos = await vida.casa.ler<DocumentoDoAlmoxarifado>('almox_documentos')
    const linhas = linhasDoRelatorio(documentos, { itensPorId, saldos, lugares })
    for (const postoId of POSTOS) {
      const doPosto = linhas.filter(
        linha => linha.postoId === postoId && linha.destinoTipo === 'posto' && linha.natureza === 'consumo',
      )
      const dito = doPosto.reduce((soma, { valorCentavos }) => soma + (valorCentavos ?? 0), 0)
      const foi = gastos.get(postoId) ?? 0
      const certo = Math.abs(dito - foi) <= 0.03 * foi
      const oQue = `${postoId}: ${formatarCentavos(dito)} em vez de ${formatarCentavos(Math.round(foi))}`
      balanco.anotar('gasto do posto', certo ? 'certas' : 'erradas', oQue, certo ? 0 : dito - foi)
    }
  }

  return {
    repor,
    conferir,
    conferirConsumo,
    conferirContas,
    viverODia(dia: Dia, diaDaSemana: number) {
      if (diaDaSemana === 1) marcar(dia, '08:05', repor)
      if (sorte.chance(0.35)) marcar(dia, `${sorte.inteiro(10, 16)}:${sorte.inteiro(10, 59)}`, gastarNoPosto)
      if (sorte.chance(conforme(0.07, 0.25))) marcar(dia, '13:15', mandarParaSul)
      if (sorte.chance(conforme(0.03, 0.12))) marcar(dia, '11:30', estragar)
      if (sorte.chance(conforme(0.05, 0.1))) marcar(dia, '12:30', sumir)
      const contam = { '15': CENTRAL, '24': SUL }[dia.slice(8)]
      if (contam) marcar(dia, '09:20', () => contar(contam))
    },
  }
}
