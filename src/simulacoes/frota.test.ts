import { type Dia, diaDaSemana, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaNoFuso, hoje } from '@/data/calendario/fuso'
import { lerAbastecimento } from '@/frota/abastecer/abastecimento'
import { normalizarManutencao } from '@/frota/consertar/manutencao'
import { quemDirigia } from '@/frota/multas/multa'
import { estadoDoVeiculo } from '@/frota/regras/frota'
import type { ParteId } from '@/frota/regras/partesDoVeiculo'
import { lerConfigDaFrota } from '@/frota/regras/veiculo'
import { lerVistoria } from '@/frota/regras/vistoria'
import { painelDaFrota } from '@/frota/relatorios/painelDaFrota'
import type { Motorista } from '@/frota/tipos'
import { resumosDosUsos } from '@/frota/usos/resumo'
import { montarUsos } from '@/frota/usos/usos'
import { abrirGaragem } from './frota/garagem'
import { abrirReembolsos } from './frota/reembolsos'
import { conforme } from './mundos'
import { criarAgenda, simular, type Vida } from './paraTestes'

/*
 * Um ano de carros que passam de mão em mão: quem os leva e traz, quem se esquece de o escrever, o que amassa, o que se gasta neles, e as
 * multas que chegam um mês depois. A verdade é quem ia ao volante.
 */

const COMECA = '2026-01-05'
/** Entre sair com o carro e acabar de o vistoriar passa algum tempo. */
const MARGEM_MS = 20 * 60_000
const PARTES = ['capo', 'porta_dianteira_esquerda', 'parachoque_dianteiro', 'teto'] as const

interface Uso {
  quem: Motorista
  de: number
  ate: number
  /** As vistorias que se fizeram dele. */
  retirada: string | null
  devolucao: string | null
  /** O que amassou nele, e se disse ao devolver. */
  amassou: ParteId[]
}

interface Carro {
  id: string
  km: number
  avarias: Set<ParteId>
  usos: Uso[]
  naRua: boolean
  naOficina: boolean
  /** As leituras do painel que alguém escreveu. */
  leituras: { em: number; km: number }[]
  gastos: { dia: Dia; centavos: number }[]
}

async function viver(vida: Vida) {
  const { casa, sorte, balanco, inteira } = vida
  const dias = inteira ? 350 : 55
  const garagem = abrirGaragem(vida)
  const { marcar, viverTudo } = criarAgenda(casa)
  const reembolsos = abrirReembolsos(vida, marcar)
  const motoristas = Array.from({ length: inteira ? 16 : 6 }, (_, i) => ({ uid: `u${i}`, nome: `Motorista ${i}` }))
  const carros = Array.from({ length: inteira ? 5 : 2 }, (_, i): Carro => {
    const km = sorte.inteiro(10, 90) * 1000
    const vazio = { naRua: false, naOficina: false, usos: [], leituras: [], gastos: [] }
    return { ...vazio, id: `ABC${i}D2${i}`, km, avarias: new Set() }
  })
  for (const { id, km } of carros) {
    await casa.gravar(`veiculos/${id}`, { placa: id, modelo: 'Gol', kmAtual: km, situacao: 'ativo', tanqueLitros: 50 })
  }

  /** O que cada telefone tem por mandar, pela ordem em que se fez. */
  const porMandar = new Map<string, (() => Promise<unknown>)[]>()
  async function mandar({ uid }: Motorista) {
    const esperam = porMandar.get(uid) ?? []
    porMandar.set(uid, [])
    for (const chegar of esperam) await chegar()
  }

  /** Com sinal, chega logo; sem ele, quando o telefone voltar a tê-lo, e ninguém lhe disse que o km não podia ser aquele. */
  async function vistoriar(carro: Carro, tipo: 'Retirada' | 'Devolução', quem: Motorista, comSinal: boolean) {
    if (comSinal) await mandar(quem)
    const { id: carroId, km, avarias } = carro
    const digitado = !comSinal && sorte.chance(conforme(0.08, 0.15)) ? km + 90_000 : km
    const autor = sorte.chance(0.15) ? { uid: 'portaria', nome: quem.nome, funcionarioId: quem.uid } : quem
    const feita = await garagem.vistoriar(carroId, tipo, autor, { km: digitado, avarias }, comSinal)
    if (!feita) return null
    const leitura = { em: Date.now(), km }
    carro.leituras.push(leitura)
    const chegar = async () => {
      await feita.chegar()
      const desfecho = digitado === km || (await garagem.acertarKm(carroId, feita.id, digitado, km))
      if (desfecho === 'recusada') carro.leituras = carro.leituras.filter(uma => uma !== leitura)
    }
    if (comSinal) await chegar()
    else {
      porMandar.set(quem.uid, [...(porMandar.get(quem.uid) ?? []), chegar])
      marcar(somarDias(hoje(), sorte.inteiro(1, 2)), '07:05', () => mandar(quem))
    }
    return feita.id
  }

  async function retirar(carro: Carro) {
    if (carro.naRua || carro.naOficina) return
    const quem = sorte.um(motoristas)
    const uso: Uso = {
      quem,
      de: Date.now(),
      ate: Number.MAX_SAFE_INTEGER,
      retirada: null,
      devolucao: null,
      amassou: [],
    }
    carro.naRua = true
    carro.usos.push(uso)
    const [anterior, comSinal] = [carro.usos.at(-2), sorte.chance(conforme(0.8, 0.5))]
    if (sorte.chance(conforme(0.95, 0.88))) {
      uso.retirada = await vistoriar(carro, 'Retirada', quem, comSinal)
      // O carro ainda consta com quem se esqueceu de o devolver: devolve-se no lugar dele, e sai-se.
      if (!uso.retirada) {
        const devolucao = await vistoriar(carro, 'Devolução', quem, comSinal)
        if (anterior && devolucao) anterior.devolucao ??= devolucao
        uso.de = Date.now()
        uso.retirada = await vistoriar(carro, 'Retirada', quem, comSinal)
      }
    }
    const volta = sorte.chance(conforme(0.85, 0.7)) ? hoje() : somarDias(hoje(), sorte.inteiro(1, 3))
    if (sorte.chance(0.25)) marcar(volta, '15:10', () => abastecer(carro, uso))
    marcar(volta, `${sorte.inteiro(16, 21)}:${sorte.inteiro(10, 59)}`, () => devolver(carro, uso))
  }

  async function abastecer(carro: Carro, { quem }: Uso) {
    carro.km += sorte.inteiro(5, 60)
    const litros = sorte.inteiro(15, 45)
    const centavos = litros * 6_09
    carro.gastos.push({ dia: hoje(), centavos })
    carro.leituras.push({ em: Date.now(), km: carro.km })
    const doBolso = sorte.chance(0.3) && ((id: string) => reembolsos.pagarDoBolso(id, quem, centavos))
    await garagem.abastecer(carro.id, quem, { km: carro.km, litros, valorCentavos: centavos }, doBolso || null)
  }

  async function devolver(carro: Carro, uso: Uso) {
    carro.km += sorte.inteiro(10, 220)
    carro.naRua = false
    const nova = sorte.chance(0.06) ? sorte.um(PARTES) : null
    if (nova && !carro.avarias.has(nova)) {
      carro.avarias.add(nova)
      uso.amassou.push(nova)
    }
    uso.ate = Date.now()
    if (sorte.chance(conforme(0.93, 0.85)))
      uso.devolucao = await vistoriar(carro, 'Devolução', uso.quem, sorte.chance(conforme(0.8, 0.5)))
    if (sorte.chance(conforme(0.1, 0.2))) multar(carro, uso)
    if (carro.avarias.size > 1 && !carro.naOficina) await consertar(carro)
  }

  async function consertar(carro: Carro) {
    carro.naOficina = true
    const id = await garagem.mandarAOficina(carro.id, carro.km)
    marcar(somarDias(hoje(), sorte.inteiro(1, 6)), '10:30', async () => {
      const centavos = sorte.inteiro(200, 1500) * 100
      await garagem.darBaixa(id, carro.id, carro.km, centavos, carro.avarias)
      carro.gastos.push({ dia: hoje(), centavos })
      carro.avarias = new Set()
      // O que se consertou antes de alguém o ver numa vistoria não consta de ninguém.
      for (const uso of carro.usos) if (!uso.devolucao) uso.amassou = []
      carro.naOficina = false
    })
  }

  const lerDoCarro = async (id: string) => {
    const doCarro = async <T>(colecao: string, ler: (dados: unknown, id: string) => T) =>
      (await casa.ler<{ veiculoId: string }>(colecao)).filter(um => um.veiculoId === id).map(um => ler(um, um.id))
    const { veiculo } = await garagem.lerCarro(id)
    const estado = estadoDoVeiculo(veiculo)
    const vistorias = await doCarro('vistorias', lerVistoria)
    return {
      veiculo,
      vistorias,
      usos: montarUsos(vistorias, estado.estado === 'em-uso' ? [estado.retiradaId] : []),
      manutencoes: await doCarro('frota_manutencoes', normalizarManutencao),
      abastecimentos: await doCarro('abastecimentos', lerAbastecimento),
    }
  }

  /** A notificação chega semanas depois, e a tela propõe quem dirigia. */
  function multar(carro: Carro, { quem, de, ate }: Uso) {
    const infracaoEm = new Date(sorte.inteiro(de + MARGEM_MS, ate - MARGEM_MS)).toISOString()
    marcar(somarDias(hoje(), sorte.inteiro(8, 40)), '11:20', async () => {
      const { usos, manutencoes } = await lerDoCarro(carro.id)
      const { condutor, explicacao } = quemDirigia(infracaoEm, { usos, manutencoes }, new Date().toISOString())
      const resposta = !condutor ? 'abertas' : condutor.nome === quem.nome ? 'certas' : 'acusacoes'
      const oQue = `${carro.id} ${infracaoEm}, ${quem.nome}: ${explicacao}`
      balanco.anotar('quem dirigia', resposta, oQue, resposta === 'acusacoes' ? 195_23 : 0)
    })
  }

  async function conferirOMes(ate: Dia) {
    const de = `${ate.slice(0, 7)}-01`
    for (const carro of carros) {
      const { veiculo, vistorias, abastecimentos, manutencoes } = await lerDoCarro(carro.id)
      const registros = { vistorias, abastecimentos, manutencoes, veiculos: [veiculo], avariasDe: () => 0 }
      const painel = painelDaFrota({ de, ate, ...registros, config: lerConfigDaFrota(null), hoje: hoje() })
      const leituras = carro.leituras.filter(({ em }) => diaNoFuso(em)! <= ate)
      const antes = leituras.filter(({ em }) => diaNoFuso(em)! < de).at(-1) ?? leituras[0]
      const km = (leituras.at(-1)?.km ?? 0) - (antes?.km ?? 0)
      const gasto = carro.gastos
        .filter(({ dia }) => dia >= de && dia <= ate)
        .reduce((soma, um) => soma + um.centavos, 0)
      const [visto] = painel.ranking
      balanco.anotar(
        'km do mês',
        visto!.km === km ? 'certas' : 'erradas',
        `${carro.id} ${de}: ${visto!.km} em vez de ${km}`,
      )
      const porKm = km ? Math.round(gasto / km) : null
      const certo = visto!.centavosPorKm === porKm
      balanco.anotar(
        'custo por km',
        certo ? 'certas' : 'erradas',
        `${carro.id} ${de}: ${visto!.centavosPorKm}, e são ${porKm}`,
      )
    }
  }

  /** De quem é cada amassado, pelo que as listas de usos dizem. */
  async function conferirAvarias() {
    for (const carro of carros) {
      const { usos, abastecimentos } = await lerDoCarro(carro.id)
      for (const { uso, comparacao, avisos } of resumosDosUsos(usos, abastecimentos, Date.now())) {
        const vivido = carro.usos.find(({ retirada }) => retirada && retirada === uso.retirada?.id)
        if (!vivido || !comparacao) continue
        const [ditas, certas] = [comparacao.novas.map(({ parte }) => parte).sort(), vivido.amassou.toSorted()]
        const aMais = ditas.filter(parte => !certas.includes(parte))
        const seHaAMais = avisos.some(aviso => aviso.startsWith('Quem o devolveu')) ? 'abertas' : 'acusacoes'
        const resposta = aMais.length ? seHaAMais : ditas.length === certas.length ? 'certas' : 'erradas'
        balanco.anotar('quem amassou', resposta, `${carro.id} ${uso.id} ${uso.retirada?.em}: ${ditas}, e foi ${certas}`)
      }
    }
  }

  const ultimo = somarDias(COMECA, dias)
  for (let dia = COMECA; dia <= ultimo; dia = somarDias(dia, 1)) {
    if (diaDaSemana(dia) === 1) marcar(dia, '22:00', reembolsos.decidirPedidos)
    if (diaDaSemana(dia))
      for (const carro of carros)
        if (sorte.chance(conforme(0.7, 0.85)))
          marcar(dia, `0${sorte.inteiro(7, 9)}:${sorte.inteiro(10, 59)}`, () => retirar(carro))
    if (dia.endsWith('-05') && dia > somarDias(COMECA, 5))
      marcar(dia, '22:30', () => conferirOMes(ultimoDiaDoMes(somarDias(dia, -6).slice(0, 7))))
  }
  await viverTudo()
  await reembolsos.decidirPedidos()
  await reembolsos.conferirReembolsos()
  await conferirAvarias()
}

simular({ nome: 'frota', comeca: COMECA, viver, mundos: ['dificil'] })
