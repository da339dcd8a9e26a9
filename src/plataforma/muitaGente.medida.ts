import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as esperar } from 'node:timers/promises'
import { nuvemComo } from '@ferramentas/base/nuvemComo'
import type { ServidorProprio } from '@ferramentas/base/servidorProprio'
import { DIA_DAS_MEDIDAS } from '@ferramentas/medidas/empresaGrande'
import { cronometrar, type Medida, type Medir, mediana } from '@ferramentas/medidas/medida'
import { abrirComMuitaGente } from '@ferramentas/medidas/muitaGente'
import { naPaginaSolta, type PaginaSolta } from '@ferramentas/medidas/paginaSolta'
import { titulosQuitados } from '@ferramentas/medidas/titulosQuitados'
import { noServidor } from '@nuvem/cliente/funcoes'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { Lote } from '@nuvem/servidor/banco'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, mesesEntre, proximaCompetencia, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import { buscasDasBatidas } from '@/escalas/batidas/batidasReunidas'
import { buscasDoPonto } from '@/escalas/batidas/registrosDoPonto'
import { calcularMes } from '@/folha/calculo/calcularMes'
import { buscasDaFolha } from '@/folha/calculo/registrosDaFolha'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import { assinaturaDasLinhas, linhaAFechar, planoDoFechamento } from '@/folha/fechamento/planoDoFechamento'
import { ressalvasDoServidor } from '@/folha/fechamento/servidor/ressalvasDoServidor'
import { checkupDoMes } from '@/folha/previa/checkupDoMes'
import { abrirServidor } from '@/servidor'

const MES: Mes = DIA_DAS_MEDIDAS.slice(0, 7)
const DO_MES = { de: `${MES}-01`, ate: ultimoDiaDoMes(MES) }
/** Com o mês acabado, a folha fecha inteira. */
const DEPOIS_DO_MES = `${proximaCompetencia(MES)}-01`
const POSTOS = 500
/** A cópia do aparelho espera que a tela não tenha que fazer. */
const ATE_GUARDAR_A_COPIA_MS = 15_000
/** Abrir os registros da folha uma vez é pouco, e variava muito. */
const ABERTURAS = 3
/** Uma recarga só varia um décimo de vez para vez, e a primeira de todas ainda compila o programa. */
const RECARGAS = 5
const PRAZO = { prazoMs: 5 * 60_000 }

const POR_QUE = {
  folha:
    'Ler os registros, levá-los às outras linhas, conferir e gravar já custa três vezes a régua, com quantos processadores houver. E cada linha começa fria: compila outra vez as mesmas contas.',
  pedido:
    'As contas correm em várias linhas, duas vezes seguidas: o abatimento do mês em curso espera pela proposta. O resto é ler as fichas e o ponto e levá-los a elas.',
  previa:
    'A página recebe todos os registros do mês antes da primeira conta, ou mostraria faltas que não há; e só a conta dos contracheques leva umas cinco vezes o que se leva a ler. Noutros processadores não acaba antes: levar-lhes os registros custa à página tanto como a conta.',
  deVolta: 'As contas ficam guardadas; o que se faz de novo é a lista e as conferências do mês.',
  recarregar:
    'As contas ficam no aparelho; a página começa do zero, e lê os registros do mês para saber de quem ainda valem.',
  dre: 'A página recebe cada título do ano para o poder abrir a partir do quadro.',
}

const naColecao = (colecao: string) => caminhoDaColecao(AMBIENTE_DE_DEMONSTRACAO, colecao)
const doPonto = Object.values(buscasDoPonto(DO_MES))
const BUSCAS = [...Object.values(buscasDaFolha(MES)), ...doPonto, ...buscasDasBatidas(DO_MES)]

function doMes(colecao: string, { data }: { data?: unknown }): boolean {
  return colecao !== 'pontos' || (String(data) >= somarDias(DO_MES.de, -2) && String(data) < somarDias(DO_MES.ate, 3))
}

/** Todos numa empresa só, e com salário, ou o mês não fecha; e um ano de títulos para a DRE. */
async function completar(servidor: ServidorProprio): Promise<void> {
  const lote = new Lote()
  for (const { id, salarioCentavos } of await servidor.meios.banco.buscar<Funcionario>(naColecao('funcionarios')))
    lote.mesclar(`${naColecao('funcionarios')}/${id}`, {
      empresaId: VIGILANCIA,
      salarioCentavos: salarioCentavos || 2_000_00,
    })
  await servidor.semear(lote)
  for (const mes of mesesEntre(`${MES.slice(0, 4)}-01`, MES))
    for (const [colecao, titulos] of Object.entries(titulosQuitados([mes], POSTOS))) {
      const doMes = new Lote()
      for (const { id, ...dados } of titulos) doMes.gravar(`${naColecao(colecao)}/${id}`, dados)
      await servidor.semear(doMes)
    }
}

/**
 * Do mesmo banco, à parte: a régua, e o que quem fecha a folha viu na tela. A régua é abrir os registros depois de lidos: com a
 * leitura, ela encolhia quando o banco ficava mais depressa, e o resto parecia mais lento.
 */
async function prepararNaCopia(servidor: ServidorProprio) {
  const copia = mkdtempSync(join(tmpdir(), 'medidas-'))
  cpSync(servidor.dados, copia, { recursive: true })
  rmSync(join(copia, 'banco.sqlite.trava'), { force: true })
  const { armazem, banco, fechar } = await abrirServidor({ porta: 0, dados: copia, registro: 'calado' })
  try {
    const textos: string[] = []
    for (const { colecao, filtros } of BUSCAS)
      for await (const { docs } of armazem.fatias({ colecao: naColecao(colecao), filtros, ordem: [] }, true))
        for (const { texto } of docs) textos.push(texto)
    const abrir = () => {
      for (let vez = 0; vez < ABERTURAS; vez++) for (const texto of textos) JSON.parse(texto)
    }
    const tempos: number[] = []
    for (let vez = 0; vez < 7; vez++) tempos.push(await cronometrar(abrir))
    const pedido = { competencia: MES, empresaId: VIGILANCIA, hoje: DEPOIS_DO_MES }
    const contexto = await lerMesDaFolha(banco, AMBIENTE_DE_DEMONSTRACAO, pedido)
    const mes = await calcularMes(contexto)
    const plano = planoDoFechamento(contexto)
    const ressalvas = [
      ...(await checkupDoMes(contexto, mes)).ressalvas,
      ...(await ressalvasDoServidor(banco, AMBIENTE_DE_DEMONSTRACAO, contexto, mes.pessoas)),
    ]
    return {
      piso: mediana(tempos),
      assinatura: assinaturaDasLinhas(mes.pessoas.map(pessoa => linhaAFechar(plano, pessoa))),
      ressalvas: ressalvas.map(({ chave }) => chave),
    }
  } finally {
    await fechar()
    rmSync(copia, { recursive: true })
  }
}

/** Quanto demora um trabalho, e o que esperou no pior momento quem pediu outra coisa ao mesmo servidor. */
async function comOsOutros({ endereco }: ServidorProprio, trabalho: () => Promise<unknown>) {
  let acabou = false
  let espera = 0
  const tempo = cronometrar(trabalho).finally(() => {
    acabou = true
  })
  while (!acabou) {
    espera = Math.max(espera, await cronometrar(() => fetch(endereco, { method: 'HEAD' })))
    await esperar(10)
  }
  return { tempo: await tempo, espera }
}

async function noServidorDeTodos(servidor: ServidorProprio) {
  // À meia-noite: às nove, as rotinas de toda a madrugada correriam ao mesmo tempo que isto, e mediam-se juntas.
  await servidor.acertarRelogio(`${DEPOIS_DO_MES} 00:00`)
  await servidor.meios.rotinas.porEmDia()
  // Só agora: uma rotina pode dar um relógio por parado, e quem fecha tem de o ler.
  const { piso, assinatura, ressalvas } = await prepararNaCopia(servidor)
  const nuvem = await nuvemComo(servidor, 'rh')
  const opcoes = { ...PRAZO, nuvem }
  const montar = noServidor<typeof import('@/beneficios/pedidos/servidor/beneficioPedidoMontar.funcao')>(
    'beneficioPedidoMontar',
    opcoes,
  )
  const mover = noServidor<typeof import('@/beneficios/pedidos/servidor/beneficioPedidoAcao.funcao')>(
    'beneficioPedidoAcao',
    opcoes,
  )
  const fechar = noServidor<typeof import('@/folha/fechamento/servidor/fecharFolha.funcao')>('fecharFolha', opcoes)
  try {
    const compra = {
      competencia: proximaCompetencia(MES),
      beneficio: 'VR',
      empresaId: VIGILANCIA,
      operadora: 'vr',
    } as const
    const { ids } = await montar({ chave: 'medida', forma: 'pix', ...compra })
    const pedido = await comOsOutros(servidor, () => mover({ pedidoId: ids[0]!, linhasVersao: 0, acao: 'congelar' }))
    const folha = await comOsOutros(servidor, () =>
      fechar({ competencia: MES, empresaId: VIGILANCIA, assinatura, ressalvas }),
    )
    return { piso, pedido, folha }
  } finally {
    await nuvem.fechar()
  }
}

async function abrirALista(pagina: PaginaSolta, endereco: string, deOutraTela = false): Promise<void> {
  if (deOutraTela) {
    // A lista de antes não conta.
    await pagina.irPara('/app/central-ajuda')
    await pagina.ate(() => !document.querySelector('tr'))
    await pagina.irPara(endereco)
  } else await pagina.abrir(endereco)
  await pagina.ate(() => document.querySelectorAll('tr').length > 1)
}

/** Quanto demora a primeira pessoa, e quanto a conta de todas. */
async function abrirAPreFolha(servidor: ServidorProprio, pagina: PaginaSolta, deOutraTela = false) {
  let primeira = 0
  const inteira = await comOsOutros(servidor, async () => {
    primeira = await cronometrar(() => abrirALista(pagina, '/app/prefolha', deOutraTela))
    await pagina.ate(() => !document.querySelector('progress'))
  })
  return { primeira: { tempo: primeira }, inteira }
}

async function recarregarAPreFolha(servidor: ServidorProprio, pagina: PaginaSolta) {
  await esperar(ATE_GUARDAR_A_COPIA_MS)
  const vezes: Awaited<ReturnType<typeof abrirAPreFolha>>[] = []
  for (let vez = 0; vez < RECARGAS; vez++) vezes.push(await abrirAPreFolha(servidor, pagina))
  const doMeio = (parte: 'primeira' | 'inteira') => ({ tempo: mediana(vezes.map(uma => uma[parte].tempo)) })
  return { primeira: doMeio('primeira'), inteira: doMeio('inteira') }
}

async function medirCom(servidor: ServidorProprio): Promise<Medida[]> {
  await completar(servidor)
  const { dre, previa, deVolta, outraVez } = await naPaginaSolta(servidor, 'financeiro', async pagina => ({
    dre: await comOsOutros(servidor, () => abrirALista(pagina, `/app/dre?de=${MES.slice(0, 4)}-01&ate=${MES}`)),
    previa: await abrirAPreFolha(servidor, pagina),
    deVolta: await abrirAPreFolha(servidor, pagina, true),
    outraVez: await recarregarAPreFolha(servidor, pagina),
  }))
  // Por último: um mês fechado já não é o mesmo para quem abre a Pré-folha.
  const { piso, pedido, folha } = await noServidorDeTodos(servidor)
  const esperas = Object.entries({
    'o pedido de benefício': pedido,
    'o fechamento': folha,
    'a DRE': dre,
    'a Pré-folha': previa.inteira,
  })
  const [[causa, pior]] = esperas
    .map(([nome, { espera, tempo }]) => [nome, espera / tempo] as const)
    .sort((a, b) => b[1] - a[1]) as [readonly [string, number]]
  const contraLer = (nome: string, { tempo }: { tempo: number }, limite: number, porQuePassa: string): Medida => ({
    nome: `com 5.000 pessoas, ${nome} ÷ abrir ${ABERTURAS} vezes os registros da folha`,
    valor: tempo / piso,
    limite,
    porQuePassa,
  })
  return [
    contraLer('fechar o mês', folha, 7, POR_QUE.folha),
    contraLer('congelar um pedido de benefício', pedido, 4, POR_QUE.pedido),
    contraLer('ver a primeira pessoa na Pré-folha', previa.primeira, 4, POR_QUE.previa),
    contraLer('abrir a Pré-folha', previa.inteira, 7, POR_QUE.previa),
    contraLer('voltar à Pré-folha de outra tela', deVolta.inteira, 3, POR_QUE.deVolta),
    contraLer('ver a primeira pessoa ao recarregar a página', outraVez.primeira, 1, POR_QUE.recarregar),
    contraLer('recarregar a página na Pré-folha', outraVez.inteira, 3, POR_QUE.recarregar),
    contraLer('abrir a DRE de um ano', dre, 5, POR_QUE.dre),
    {
      nome: `a maior espera de outro ambiente ÷ o trabalho que a causa (${causa})`,
      valor: pior,
      limite: 0.1,
    },
  ]
}

export const medir: Medir = async () => {
  const daFolha = [...Object.values(buscasDaFolha(MES)), ...doPonto].map(({ colecao }) => colecao)
  const colecoes = new Set([...daFolha, 'pontos', 'ocorrencias'])
  const servidor = await abrirComMuitaGente([...colecoes], 5_000, doMes)
  try {
    return await medirCom(servidor)
  } finally {
    await servidor.fechar()
  }
}
