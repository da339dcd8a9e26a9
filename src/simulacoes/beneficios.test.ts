import { EXTRATOS, type ExtratoDaApuracao } from '@/beneficios/contaCorrente/tipos'
import { idsDasContasDoPedido } from '@/beneficios/pagar/contaDoPedidoBeneficio'
import { pedidoPaga } from '@/beneficios/pedidos/estados'
import { valorNoCartao } from '@/beneficios/pedidos/valorDaLinha'
import { type Mes, mesesEntre, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import type { Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { abrirBeneficios, TAXA } from './beneficios/escritorio'
import { combinar, turnosSemRelogio } from './beneficios/mundo'
import { abrirPedidos, VALES } from './beneficios/pedidos'
import { descontosDoMes, estaExplicado, ganhoAte } from './beneficios/verdade'
import { PERIODO } from './mundos'
import { simular } from './paraTestes'
import { abrirEscritorio } from './salarios/escritorio'
import { criarVidas, type Vida } from './salarios/mundo'
import { abrirTesouraria } from './salarios/pagamentos'

/* Os vales de um ano: o que se carregou nos cartões, mais o que a conta corrente diz que falta ou sobra, é o que cada um ganhou. */

const { comeca: COMECA, acaba } = PERIODO
/** Cada vale arredonda-se por si. */
const ARREDONDAMENTO = 2
const CONTAS = { VT: ['VT:jae', 'VT:riocard'], VR: ['VR'] } as const

simular({
  nome: 'Vales de um ano',
  comeca: COMECA,
  mundos: ['dificil', 'virada'],
  async viver({ casa, sorte, balanco, inteira }) {
    const [quantas, ate] = inteira ? [60, acaba] : [12, somarDias(COMECA, 58)]
    const vidas = criarVidas(sorte, { de: COMECA, ate, quantas, imprevistos: true })
    const combinado = combinar(sorte, vidas, { de: COMECA, ate })
    const tesouraria = abrirTesouraria(casa)
    const escritorio = await abrirEscritorio(casa, vidas, undefined, tesouraria.comOsMesesReabertos)
    for (const vida of vidas) vida.turnos.unshift(...turnosSemRelogio(vida))
    const beneficios = await abrirBeneficios(casa, sorte, combinado)
    const compras = abrirPedidos(casa)
    const { guardados } = compras

    // A ficha propõe o pedido desde a admissão, que pode ter sido no mês passado.
    const entrar = ({ id, admissao, registrada: dia }: Vida) => ({
      dia,
      async fazer() {
        await beneficios.darVales(id, admissao)
        for (const mes of mesesEntre(admissao.slice(0, 7), somarDias(dia, 1).slice(0, 7)))
          await compras.comprarDeQuemFalta(mes)
      },
    })
    for (const vida of vidas) {
      const { id, registrada, ferias, saida } = vida
      if (registrada <= COMECA) await beneficios.darVales(id)
      else escritorio.marcar(entrar(vida))
      for (const umas of ferias)
        escritorio.marcar({
          dia: somarDias(umas.inicio, -32),
          async fazer() {
            const feriasId = await tesouraria.marcarFerias(id, umas)
            escritorio.marcar({ dia: somarDias(umas.inicio, -3), fazer: () => tesouraria.pagarFerias(id, feriasId) })
          },
        })
      const soube = saida && [saida.aviso ?? somarDias(saida.dia, 2), somarDias(COMECA, 1)].sort()[1]!
      if (soube) escritorio.marcar({ dia: soube, fazer: () => tesouraria.acertar(id, saida) })
    }
    escritorio.marcar(...beneficios.atos)

    async function fecharFolha(mes: Mes) {
      const { linhas } = await tesouraria.fecharFolha(mes, `${proximaCompetencia(mes)}-05`)
      for (const { funcionarioId: id, r } of linhas) {
        const vida = vidas.find(uma => uma.id === id)!
        const devidos = descontosDoMes(combinado, vida, mes, hoje())
        // O que não coube no líquido fica para o mês seguinte, e o resultado di-lo.
        let { descontoAdiado: adiado } = r
        for (const [vale, feito] of [
          ['VT', r.descontoVT],
          ['VR', r.descontoVR],
        ] as const) {
          const naoCoube = Math.min(adiado, Math.max(0, devidos[vale] - feito))
          adiado -= naoCoube
          const falta = devidos[vale] - feito - naoCoube
          const oQue = `${id}, ${mes}: ${formatarCentavos(feito)} em vez de ${formatarCentavos(devidos[vale])}`
          balanco.anotar(`Desconto do ${vale}`, Math.abs(falta) > ARREDONDAMENTO ? 'erradas' : 'certas', oQue, falta)
        }
      }
    }

    async function comparar(mes: Mes) {
      const extratos = (await casa.ler<ExtratoDaApuracao>(EXTRATOS)).filter(({ competencia }) => competencia <= mes)
      for (const vale of VALES) {
        const cartoes = await compras.carregado(vale, mes)
        for (const vida of vidas) {
          const dela = extratos.filter(({ funcionarioId }) => funcionarioId === vida.id)
          const extrato = dela.find(({ competencia }) => competencia === mes)
          const saldo = somaDe(CONTAS[vale], conta => extrato?.contas[conta]?.saldoCentavos ?? 0)
          // De quem não bateu um mês inteiro, a conta diz que espera pelo ponto: até ele vir, falta o mesmo em todos os que se seguem.
          const porConferir = somaDe(dela, ({ competencia, contas }) => {
            const dele = CONTAS[vale].flatMap(qual => contas[qual] ?? [])
            if (!dele.some(conta => conta.semPonto)) return 0
            const doMes = { ...vida, turnos: vida.turnos.filter(({ dia }) => dia.startsWith(competencia)) }
            const ganhou = ganhoAte(combinado, doMes, competencia, hoje())[vale]
            return ganhou - somaDe(dele, conta => conta.previstoCentavos + conta.diferencaCentavos)
          })
          const noCartao = cartoes.get(vida.id) ?? 0
          const devido = ganhoAte(combinado, vida, mes, hoje())[vale]
          const falta = devido - noCartao - saldo
          const errado = falta - porConferir
          const valores = [noCartao, saldo, devido].map(formatarCentavos)
          const oQue = `${vida.id}, ${mes}: carregado ${valores[0]}, saldo ${valores[1]}, e ganhou ${valores[2]}. ${CONTAS[vale].map(qual => extrato?.porQue?.[qual]?.join(' '))}`
          balanco.anotar(vale, errado ? 'erradas' : falta ? 'abertas' : 'certas', oQue, errado)
        }
      }
    }

    /** Quem já trabalhou no mês e não tem nada no cartão tem de estar nomeado, e quem não vem não pode estar. */
    async function verQuemEspera(mes: Mes) {
      const pedidos = await guardados.pedidos([['competencia', '==', mes]])
      const nomeados = Object.values(await compras.quemFalta(mes)).flat()
      for (const vale of VALES) {
        const doVale = pedidos.filter(({ beneficio }) => beneficio === vale)
        // O que sobrou no cartão pode cobrir o pedido todo, que então se encerra sem crédito.
        const comCartao = new Set(
          doVale.flatMap(({ estado, pessoasIds }) => (estado === 'encerrado' ? pessoasIds : [])),
        )
        const deFora = new Set<string>()
        for (const pedido of doVale)
          for (const { funcionarioId } of (await guardados.linhas(pedido))?.foraDoPedido ?? [])
            deFora.add(funcionarioId)
        for (const vida of vidas) {
          const doMes = vida.turnos.filter(({ dia }) => dia.startsWith(mes))
          const ganhou = (turnos: typeof doMes) => ganhoAte(combinado, { ...vida, turnos }, mes, hoje())[vale] > 0
          const espera = ganhou(doMes.filter(({ dia }) => dia < hoje())) && !comCartao.has(vida.id)
          const nomeado = nomeados.some(({ func, faltam }) => func.id === vida.id && faltam.includes(vale))
          const dito = nomeado || deFora.has(vida.id)
          // Quem volta hoje ainda não ganhou nada, e vai precisar dele.
          const semRazao = nomeado && !ganhou(doMes.map(turno => ({ ...turno, chega: COMECA })))
          const resposta = espera ? (dito ? 'abertas' : 'erradas') : semRazao ? 'acusacoes' : 'certas'
          balanco.anotar('À espera do cartão', resposta, `${vida.id}, ${hoje()}, ${vale}`)
        }
      }
    }

    /** O que se deve à operadora é o que se carregou, com a taxa dela. */
    async function conferirContas(mes: Mes) {
      const contas = await casa.ler<Despesa>('despesas')
      for (const pedido of await guardados.pedidos([['competencia', '==', mes]])) {
        if (!pedidoPaga(pedido)) continue
        const ids = idsDasContasDoPedido(pedido.id)
        const aPagar = somaDe(contas, ({ id, status, valorCentavos }) =>
          ids.includes(id) && status !== 'Cancelada' ? valorCentavos : 0,
        )
        const carga = somaDe((await guardados.linhas(pedido))!.linhas, valorNoCartao)
        const falta = Math.round(carga * (pedido.beneficio === 'VT' ? 1 + TAXA / 100 : 1)) - aPagar
        balanco.anotar('Operadora', falta ? 'erradas' : 'certas', `${pedido.id}: ${aPagar} por ${carga}`, falta)
      }
    }

    function conferirAvisos() {
      for (const { chave, pessoas = [], em } of compras.lidos.splice(0)) {
        if (chave !== 'sem-batida') continue
        for (const texto of pessoas) {
          const vida = vidas.find(({ id }) => texto.startsWith(id))!
          const [, dias = '', mes] = /\((.*)\/(\d\d)\)/.exec(texto)!
          for (const dia of dias.split(', ').map(numero => `${em.slice(0, 4)}-${mes}-${numero}`))
            balanco.anotar(
              'Dias sem batida',
              estaExplicado(combinado, vida, dia, em) ? 'acusacoes' : 'certas',
              `${vida.id}, ${dia}, a ${em}`,
            )
        }
      }
    }

    await compras.enviar(await compras.comprar(COMECA.slice(0, 7)))
    for (const mes of mesesEntre(COMECA.slice(0, 7), ate.slice(0, 7))) {
      const seguinte = proximaCompetencia(mes)
      await escritorio.viverAte(`${mes}-12`)
      await verQuemEspera(mes)
      await escritorio.viverAte(`${mes}-22`)
      await compras.comprarDeQuemFalta(mes)
      await compras.comprar(seguinte)
      await escritorio.viverAte(`${mes}-27`)
      await compras.enviar(await compras.porEnviar(seguinte))
      await escritorio.viverAte(`${seguinte}-01`)
      await compras.comprarDeQuemFalta(seguinte)
      await escritorio.viverAte(`${seguinte}-02`)
      await fecharFolha(mes)
      await escritorio.viverAte(`${seguinte}-04`)
      await compras.comprarDeQuemFalta(mes)
      await compras.porEmDia()
      await compras.apurar(mes)
      await comparar(mes)
      await conferirContas(mes)
      conferirAvisos()
    }
  },
})
