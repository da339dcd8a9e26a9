import { guardadorNaMemoria } from '@nuvem/cliente/nuvem'
import { onTestFinished, vi } from 'vitest'
import type { Prestador } from '@/cadastro/prestador'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { cpfDeExemplo } from '@/data/demonstracao/numeros'
import type { LocalDeEvento } from '@/eventos/tipos'
import { chaveDaContaQuePaga } from '@/financeiro/remessa/contaQuePaga'
import { retornoDoBanco } from '@/noites/remessas/paraTestes'
import type { FaturaDeEvento, PresencaDeEvento } from '@/noites/tipos'
import { abrirEscritorio, type Recados } from './noites/escritorio/paraTestes'
import { abrirPorta, type Coordenador, type Porta } from './noites/porta/paraTestes'
import { simular, type Vida } from './paraTestes'

/*
 * Um mês de festas em quatro casas. A verdade é quem trabalhou em cada noite, e o que se combinou com ele e com a casa; no fim, cada um
 * recebeu isso, uma vez, e a casa pagou por quem teve.
 */

const COMECA = '2026-09-07'
const EMPRESA = 'alfa'
const CONTA = { nomeEmpresa: 'Alfa', cnpj: '11222333000181', bancoCodigo: '001', agencia: '1234', conta: '567890' }
const FUNCOES = ['Vigilante', 'Recepção', 'Copa'] as const
type Funcao = (typeof FUNCOES)[number]

/** O que se combinou com cada casa: quanto se paga a quem trabalha, e quanto ela paga. */
const CASAS = [
  { id: 'clube', nome: 'Clube Náutico', paga: [150, 120, 100], cobra: [300, 240, 190], tablet: 'RH' },
  { id: 'arena', nome: 'Arena Sul', paga: [180, 120, 110], cobra: [340, 230, 200], tablet: 'Financeiro' },
  { id: 'galpao', nome: 'Galpão 9', paga: [150, 110, 100], cobra: [280, 220, 180], tablet: 'Operacional' },
  { id: 'jardim', nome: 'Jardim das Festas', paga: [160, 130, 100], cobra: [310, 250, 195], tablet: 'Cliente' },
] as const
type Casa = (typeof CASAS)[number]

interface Noite {
  id: string
  casa: Casa
  data: Dia
  /** A quem se disse que viesse. */
  esperados: Map<string, Funcao>
  trabalharam: Map<string, { funcao: Funcao; devidoCentavos: number }>
}

async function viver(vida: Vida) {
  const { casa, sorte, balanco, inteira } = vida
  vi.stubGlobal('localStorage', guardadorNaMemoria())
  onTestFinished(() => void vi.unstubAllGlobals())
  const semanas = inteira ? 4 : 2

  // ── a empresa ──
  await casa.gravar(`empresas/${EMPRESA}`, { nome: 'Alfa', cnpj: CONTA.cnpj })
  await casa.gravar('config/remessa', { contas: [CONTA] })
  await casa.gravar('contas_financeiras/banco', { apelido: 'Banco', empresaId: EMPRESA, tipo: 'corrente' })
  await casa.gravar('contas_financeiras/gaveta', { apelido: 'Gaveta', empresaId: EMPRESA, tipo: 'caixinha' })
  const locais = new Map<string, LocalDeEvento>()
  for (const { id, nome, paga, cobra } of CASAS) {
    await casa.gravar(`eventos_clientes/${id}`, { nome: `${nome} Ltda.`, status: 'Ativo' })
    const local = { nome, clienteId: id, endereco: '', clienteNome: nome, geo: null, status: 'Ativo' as const }
    await casa.gravar(`eventos_locais/${id}`, local)
    locais.set(id, { ...local, id, contatoNome: '', contatoTelefone: '' })
    for (const [i, funcao] of FUNCOES.entries())
      await casa.gravar(`eventos_precos/${id}-${i}`, {
        ...{ funcao, rotulo: '', clienteId: id, ativo: true, refeicaoCentavos: 0, comissaoCentavos: 0 },
        ...{ diariaCentavos: paga[i]! * 100, cobradoCentavos: cobra[i]! * 100 },
      })
  }
  const gente = Array.from({ length: inteira ? 60 : 36 }, (_, i): Prestador => {
    const id = `p${String(i).padStart(2, '0')}`
    return {
      ...{ id, nome: `Pessoa ${id}`, cpf: cpfDeExemplo(sorte), status: 'Ativo', cnvValidade: '2028-01-01' },
      ...{ funcoes: [FUNCOES[i % 2 ? 0 : i % 4 ? 1 : 2]!], pixTipo: 'email', pixChave: `${id}@x.com` },
      ...(i < CASAS.length && { podeAutorizarSubstituicao: true, funcoes: ['Coordenação'] }),
    }
  })
  for (const pessoa of gente) await casa.gravar(`prestadores/${pessoa.id}`, pessoa)
  const escritorio = abrirEscritorio(vida, chaveDaContaQuePaga(CONTA))
  const portas = new Map<string, Porta>()
  for (const [i, { id, tablet }] of CASAS.entries()) {
    const porta = await abrirPorta(vida, locais.get(id)!, tablet, gente[i]!)
    onTestFinished(() => porta.fechar())
    portas.set(id, porta)
  }

  // ── o tempo ──
  const agenda: { quando: string; fazer: () => Promise<unknown> }[] = []
  const marcar = (dia: Dia, hora: string, fazer: () => Promise<unknown>) => {
    const quando = `${dia} ${hora}`
    const onde = agenda.findIndex(um => um.quando > quando)
    agenda.splice(onde < 0 ? agenda.length : onde, 0, { quando, fazer })
  }

  // ── a verdade ──
  const noites: Noite[] = []
  const recebeu = new Map<string, number>()
  const receber = (id: string, centavos: number) => recebeu.set(id, (recebeu.get(id) ?? 0) + centavos)
  const precoDe = ({ paga }: Casa, funcao: Funcao) => paga[FUNCOES.indexOf(funcao)]! * 100
  const cobradoDe = ({ cobra }: Casa, funcao: Funcao) => cobra[FUNCOES.indexOf(funcao)]! * 100

  const ninguem: Coordenador = () => null

  async function viverNoite(noite: Noite) {
    const porta = portas.get(noite.casa.id)!
    const recados: Recados = { sairam: new Map(), metade: new Set(), emDinheiro: new Set() }
    const amanha = somarDias(noite.data, 1)
    for (const [id, funcao] of noite.esperados) {
      marcar(noite.data, `19:${sorte.inteiro(10, 59)}`, async () => {
        const recusa = await porta.passar('entrada', { id, via: 'rosto', confianca: 0.6 }, ninguem)
        if (recusa) balanco.anotar('porta', 'acusacoes', `${id} em ${noite.id}: ${recusa}`)
        noite.trabalharam.set(id, { funcao, devidoCentavos: precoDe(noite.casa, funcao) })
      })
      marcar(amanha, `04:${sorte.inteiro(10, 40)}`, () =>
        porta.passar('saida', { id, via: 'rosto', confianca: 0.6 }, ninguem),
      )
    }
    marcar(amanha, '10:00', () => escritorio.encerrar(noite.id, recados, 'gaveta'))
  }

  for (let semana = 0; semana < semanas; semana++) {
    const segunda = somarDias(COMECA, 7 * semana)
    marcar(segunda, '10:00', async () => {
      for (const data of [3, 4, 5].map(dia => somarDias(segunda, dia)))
        for (const dela of CASAS) {
          if (!sorte.chance(inteira ? 0.6 : 0.4)) continue
          const quantos = { Vigilante: sorte.inteiro(2, 4), Recepção: sorte.inteiro(0, 2), Copa: sorte.inteiro(0, 1) }
          const pedido = { casa: locais.get(dela.id)!, data, inicio: '20:00', fim: '04:00', quantos }
          const { id, escalados } = await escritorio.criarNoite(pedido)
          const esperados = new Map(escalados.map(e => [e.prestadorId, e.funcao as Funcao]))
          const noite: Noite = { id, casa: dela, data, esperados, trabalharam: new Map() }
          noites.push(noite)
          marcar(data, '16:00', () => viverNoite(noite))
        }
    })
    marcar(somarDias(segunda, 8), '11:00', async () => {
      const arquivo = await escritorio.pagarAEquipe()
      if (!arquivo) return
      const pix = [...arquivo.matchAll(/^.{7}3.{5}A.{105}(\d{15}).*\r\n.*?(\S+)@x\.com/gm)]
      for (const [, centavos, id] of pix) receber(id!.toLowerCase(), Number(centavos))
      marcar(somarDias(hoje(), 1), '09:00', () =>
        escritorio.lerRetorno(
          retornoDoBanco(
            arquivo,
            pix.map(() => '00'),
          ),
        ),
      )
    })
    marcar(somarDias(segunda, 9), '15:00', async () => {
      for (const { id } of CASAS) await escritorio.cobrar(id, EMPRESA)
    })
  }

  while (agenda.length) {
    const { quando, fazer } = agenda.shift()!
    const [dia = '', hora] = quando.split(' ')
    casa.em(dia, hora)
    await fazer()
  }

  // ── o veredicto ──
  const devido = new Map<string, number>()
  for (const { trabalharam } of noites)
    for (const [id, { devidoCentavos }] of trabalharam) devido.set(id, (devido.get(id) ?? 0) + devidoCentavos)
  for (const { id } of gente) {
    const [deve = 0, teve = 0] = [devido.get(id), recebeu.get(id)]
    if (deve || teve)
      balanco.anotar(
        'pagamento da equipe',
        deve === teve ? 'certas' : 'erradas',
        `${id}: ${teve} por ${deve}`,
        teve - deve,
      )
  }
  const presencas = await casa.ler<PresencaDeEvento>('eventos_presencas')
  const faturas = await casa.ler<FaturaDeEvento>('eventos_faturas')
  for (const noite of noites) {
    const nome = `${noite.casa.nome} em ${noite.data}`
    const deve = [...noite.trabalharam.values()].reduce((soma, { funcao }) => soma + cobradoDe(noite.casa, funcao), 0)
    const itens = faturas.flatMap(f => (f.status === 'cancelada' ? [] : f.itens)).filter(i => i.eventoId === noite.id)
    const cobrou = itens.reduce((soma, { totalCentavos }) => soma + totalCentavos, 0)
    balanco.anotar(
      'cobrança da casa',
      deve === cobrou ? 'certas' : 'erradas',
      `${nome}: ${cobrou} por ${deve}`,
      cobrou - deve,
    )
    const dentro = presencas.filter(p => p.eventoId === noite.id).map(p => p.prestadorId)
    for (const id of new Set([...dentro, ...noite.trabalharam.keys()]))
      balanco.anotar(
        'quem esteve na casa',
        dentro.includes(id) === noite.trabalharam.has(id) ? 'certas' : 'erradas',
        `${id}, ${nome}`,
      )
  }
}

simular({ nome: 'noites', comeca: COMECA, viver })
