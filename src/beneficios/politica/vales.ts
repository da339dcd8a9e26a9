import { type Dia, diasEntre, ehDiaIso, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaBr, duracaoEmHoras } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Posto } from '@/escalas/tipos'
import type { PerfilBeneficio, PoliticaBeneficio, RegraBeneficio, TipoDeVale, ValorAcimaDaConvencao } from '../tipos'
import { descontoDeVrVa, percentual, regraDeDescontoNoPerfil } from '../transporte/regraDeDesconto'
import { type ContagemDeVales, contagemDosVales, contagemVazia, contarPlantao, notasDaContagem } from './contagem'
import { type DiasDoBeneficio, porQueZeroDias } from './dias'
import type { PoliticaDaPessoa } from './escolha'
import {
  conferirRegrasDeAlimentacao,
  REFERENCIA_DAS_REGRAS,
  regraDoPerfil,
  regrasDoPerfil,
  valoresAcimaDaConvencao,
  valorNoPosto,
} from './regras'

/** Por que um vale sai zero; cada um tem o seu jeito de resolver. */
export type MotivoDoZero = 'sem-perfil' | 'perfil-sem-valor' | 'convencao-nao-preve' | 'sem-dias' | 'regra'

export interface ItemDeAlimentacao {
  tipo: TipoDeVale
  vales: number
  valorUnitarioCentavos: number
  brutoCentavos: number
  descontoCentavos: number
  explicacao: string
  foraPorque?: string
}

export interface TotalDoVale {
  vales: number
  valorUnitarioCentavos: number
  brutoCentavos: number
  descontoCentavos: number
  explicacao: string[]
  foraPorque: string | null
  foraMotivo: MotivoDoZero | null
}

export interface ValesDeAlimentacao {
  recuo: boolean
  vr: TotalDoVale
  va: TotalDoVale
  avisos: string[]
}

export interface PedidoDosVales {
  politica: PoliticaDaPessoa
  dias: DiasDoBeneficio
  minutosPorPlantao: number | null
  ficha: { admissao?: Dia; desligamentoEm?: Dia; salarioBaseCentavos: number | null }
  perfil: PerfilBeneficio | null
  posto: Posto | null
}

const centavosDe = formatarCentavos

function contar(pedido: PedidoDosVales, regra: RegraBeneficio): ContagemDeVales {
  const { dias, ficha, posto, minutosPorPlantao } = pedido
  const contagem = contagemVazia()
  const { admitidosAPartirDe } = regra
  const noPosto = {
    foraPelaAdmissao: !!admitidosAPartirDe && !!ficha.admissao && ficha.admissao < admitidosAPartirDe,
    refeitorio: posto?.refeitorioDoTomador === true,
    concedeComRefeitorio: posto?.valeMesmoComRefeitorio === true,
  }
  const quantos = regra.tipo === 'VR' ? dias.vr : dias.va
  for (let i = 0; i < quantos; i++) contarPlantao(contagem, regra, minutosPorPlantao, noPosto)
  return contagem
}

function percentualDoDesconto({ desconto }: RegraBeneficio): { pct: number; aviso?: string } {
  const teto = Math.min(100, Math.max(0, desconto?.percentual ?? 0))
  const escolhido = desconto?.aplicadoPct
  if (desconto?.modo !== 'ate' || typeof escolhido !== 'number') return { pct: teto }
  if (escolhido < 0) return { pct: 0, aviso: `o desconto escolhido (${percentual(escolhido)}) é negativo — valeu 0%` }
  return escolhido > teto
    ? {
        pct: teto,
        aviso: `o desconto escolhido (${percentual(escolhido)}) passa do teto da convenção — valeu ${percentual(teto)} (${desconto.clausula})`,
      }
    : { pct: escolhido }
}

/** Por que uma regra da convenção não deu nenhum vale. */
function porQueARegraNaoDeu(regra: RegraBeneficio, contagem: ContagemDeVales): string | undefined {
  const clausula = (propria: string | null | undefined) => propria || regra.clausula
  if (contagem.vales) return undefined
  if (contagem.foraAdmissao)
    return `${regra.nome}: só para admitidos a partir de ${diaBr(regra.admitidosAPartirDe)} (${clausula(regra.admitidosClausula)})`
  if (contagem.refeitorio)
    return `o tomador serve refeição no local — a convenção dispensa o vale (${clausula(regra.refeitorioClausula)})`
  if (contagem.curtos)
    return `todos os dias têm até ${duracaoEmHoras(regra.jornadaMinimaMin!)} — não dão o vale (${clausula(regra.jornadaMinimaClausula)})`
  return undefined
}

const notaDoPosto = (acima: ValorAcimaDaConvencao | null, regra: RegraBeneficio): string => {
  if (!acima) return ''
  const motivo = acima.motivo === 'contrato' ? 'exigência do contrato do tomador' : 'liberalidade da empresa'
  const referencia = acima.referencia ? `: ${acima.referencia}` : ''
  const faculta = regra.valorMaiorClausula ? ` e faculta valor maior, ${regra.valorMaiorClausula}` : ''
  return ` (valor do posto — ${motivo}${referencia}; a convenção garante ${centavosDe(regra.valorCentavos)}${faculta})`
}

function itemDaConvencao(
  pedido: PedidoDosVales,
  politica: PoliticaBeneficio,
  regra: RegraBeneficio,
  doPosto: readonly ValorAcimaDaConvencao[],
  avisos: string[],
): ItemDeAlimentacao {
  const { dias, politica: daPessoa } = pedido
  const contagem = contar(pedido, regra)
  const primeiroDia = `${dias.competencia}-01`
  const { valor, acima } = valorNoPosto(doPosto, daPessoa.categoria.categoria, regra, primeiroDia, avisos)
  const mensal = regra.unidade === 'mes'
  const vales = mensal ? Math.min(1, contagem.vales) : contagem.vales
  const brutoCentavos = vales * valor
  const { pct, aviso } = percentualDoDesconto(regra)
  if (aviso) avisos.push(`${regra.nome}: ${aviso}.`)
  const paraBaixo = regra.desconto?.arredondamento === 'paraBaixo'
  const descontoCentavos = (paraBaixo ? Math.floor : Math.round)((brutoCentavos * pct) / 100)

  const cabeca = `${regra.tipo} — ${regra.nome} · ${politica.nome}${politica.registro ? ` (${politica.registro})` : ''}: `
  const padrao = politica.arredondamentoConfirmado ? '' : ' — padrão, a confirmar com o contador'
  const arredondamento = `arredondamento ${paraBaixo ? 'para baixo' : 'comercial'}${padrao}`
  const doDesconto = regra.desconto?.clausula || regra.clausula
  const nota = notaDoPosto(acima, regra)
  const explicar = (): string => {
    if (mensal && !vales) {
      const so = regra.admitidosAPartirDe
        ? ` — só para admitidos a partir de ${diaBr(regra.admitidosAPartirDe)} (${regra.admitidosClausula || regra.clausula})`
        : ''
      return `não se aplica${so}`
    }
    if (mensal)
      return `valor fixo mensal de ${centavosDe(valor)}${nota} (${regra.clausula}); desconto de ${percentual(pct)} = ${centavosDe(descontoCentavos)} (${doDesconto}; ${arredondamento}) → ${centavosDe(brutoCentavos - descontoCentavos)} líquido para a pessoa`
    const permite =
      regra.desconto?.modo === 'ate' ? ` (a convenção permite até ${percentual(regra.desconto.percentual)})` : ''
    const mesmoCom =
      pedido.posto?.refeitorioDoTomador && regra.refeitorioDoTomador === 'naoDispensa'
        ? `; devido mesmo com refeitório do tomador (${regra.refeitorioClausula || regra.clausula})`
        : ''
    return `${contagemDosVales(regra, contagem)} = ${pluralizar(vales, 'vale', 'vales')} × ${centavosDe(valor)}${nota} = ${centavosDe(brutoCentavos)} (${regra.clausula}); desconto de ${percentual(pct)}${permite} = ${centavosDe(descontoCentavos)} (${doDesconto}; ${arredondamento})${mesmoCom}${notasDaContagem(regra, contagem)}`
  }
  return {
    tipo: regra.tipo,
    vales,
    valorUnitarioCentavos: valor,
    brutoCentavos,
    descontoCentavos,
    explicacao: cabeca + explicar(),
    foraPorque: porQueARegraNaoDeu(regra, contagem),
  }
}

const doPerfil = (perfil: PerfilBeneficio, tipo: TipoDeVale) =>
  tipo === 'VR'
    ? { valor: perfil.vrValorDiaCentavos ?? 0, mensal: perfil.vrUnidade === 'mes' }
    : { valor: perfil.vaValorCentavos ?? 0, mensal: perfil.vaUnidade !== 'dia' }

/** Os dias do mês em que havia vínculo, e o que o abriu ou fechou neste mês. */
function vinculoNoMes(mes: Mes, admissao: Dia | undefined, desligamentoEm: Dia | undefined) {
  const ultimo = ultimoDiaDoMes(mes)
  const entrou = ehDiaIso(admissao) && admissao > `${mes}-01` ? admissao : null
  const saiu = ehDiaIso(desligamentoEm) && desligamentoEm < ultimo ? desligamentoEm : null
  const eventos = [
    entrou?.startsWith(mes) && `admitido em ${diaBr(entrou)}`,
    saiu?.startsWith(mes) && `desligado em ${diaBr(saiu)}, último dia trabalhado`,
  ]
  return {
    dias: Math.max(0, (diasEntre(entrou ?? `${mes}-01`, saiu ?? ultimo) ?? -1) + 1),
    doMes: Number(ultimo.slice(8)),
    eventos: eventos.filter(Boolean).join('; '),
  }
}

function itemMensalDoPerfil(
  { dias, ficha }: PedidoDosVales,
  valor: number,
  temDias: boolean,
  proporcional: boolean,
  avisos: string[],
): { brutoCentavos: number; texto: string } {
  const vales = temDias ? 1 : 0
  const { admissao, desligamentoEm } = ficha
  if (proporcional && ehDiaIso(admissao) && ehDiaIso(desligamentoEm) && desligamentoEm < admissao) {
    avisos.push(
      `VA mensal proporcional: a data de saída (${diaBr(desligamentoEm)}) é antes da admissão (${diaBr(admissao)}) — confira a ficha; o VA saiu ${centavosDe(0)}.`,
    )
    return { brutoCentavos: 0, texto: 'datas do vínculo invertidas' }
  }
  const { dias: deVinculo, doMes, eventos } = vinculoNoMes(dias.competencia, admissao, desligamentoEm)
  if (proporcional && deVinculo < doMes) {
    const brutoCentavos = vales * Math.round((valor * deVinculo) / doMes)
    return {
      brutoCentavos,
      texto: `valor fixo por mês de ${centavosDe(valor)}, proporcional a ${deVinculo} de ${doMes} dias de vínculo${eventos && ` (${eventos})`} (${REFERENCIA_DAS_REGRAS}) = ${centavosDe(brutoCentavos)}`,
    }
  }
  return { brutoCentavos: vales * valor, texto: `valor fixo por mês = ${centavosDe(vales * valor)}` }
}

function itemDoPerfil(
  pedido: PedidoDosVales,
  perfil: PerfilBeneficio,
  tipo: TipoDeVale,
  avisos: string[],
): ItemDeAlimentacao | null {
  const { valor, mensal } = doPerfil(perfil, tipo)
  if (!(valor > 0)) return null
  const { ativas } = regrasDoPerfil(perfil)
  const regra = regraDoPerfil(perfil, tipo, valor, mensal ? 'mes' : 'dia', ativas)
  const contagem = contar(pedido, regra)
  const cabeca = `${tipo} do perfil "${perfil.nome}": `
  const salario = pedido.ficha.salarioBaseCentavos
  if (mensal) {
    const temDias = (tipo === 'VR' ? pedido.dias.vr : pedido.dias.va) > 0
    const proporcional = tipo === 'VA' && ativas?.vaMensalProporcional === true
    const { brutoCentavos, texto } = itemMensalDoPerfil(pedido, valor, temDias, proporcional, avisos)
    const { centavos, texto: doDesconto } = descontoDeVrVa(regraDeDescontoNoPerfil(perfil, tipo), {
      brutoCentavos,
      salarioCentavos: salario,
    })
    return {
      tipo,
      vales: brutoCentavos ? 1 : 0,
      valorUnitarioCentavos: brutoCentavos || valor,
      brutoCentavos,
      descontoCentavos: centavos,
      explicacao: `${cabeca}${texto}${temDias ? '' : ' (sem dia de escala no mês)'}${doDesconto}`,
    }
  }
  const brutoCentavos = contagem.vales * valor
  const { centavos, texto } = descontoDeVrVa(regraDeDescontoNoPerfil(perfil, tipo), {
    brutoCentavos,
    salarioCentavos: salario,
  })
  const concedido = contagem.refeitorioConcedido
    ? `; ${contagem.refeitorioConcedido} com refeição servida pelo tomador, e a empresa concede o vale mesmo assim (o posto marca "concede mesmo assim")`
    : ''
  return {
    tipo,
    vales: contagem.vales,
    valorUnitarioCentavos: valor,
    brutoCentavos,
    descontoCentavos: centavos,
    explicacao: `${cabeca}${contagemDosVales(regra, contagem)} = ${pluralizar(contagem.vales, 'vale', 'vales')} × ${centavosDe(valor)} = ${centavosDe(brutoCentavos)}${texto}${concedido}${notasDaContagem(regra, contagem)}`,
    foraPorque: porQueOPerfilNaoDeu(perfil, regra, contagem),
  }
}

function porQueOPerfilNaoDeu(
  { nome }: PerfilBeneficio,
  { jornadaMinimaMin }: RegraBeneficio,
  { vales, refeitorio, curtos }: ContagemDeVales,
): string | undefined {
  if (vales) return undefined
  if (refeitorio)
    return `refeição servida pelo tomador no local — o perfil "${nome}" dispensa o vale nesse caso (${REFERENCIA_DAS_REGRAS})`
  return curtos
    ? `todos os dias têm até ${duracaoEmHoras(jornadaMinimaMin!)} — não dão o vale (${REFERENCIA_DAS_REGRAS}, perfil "${nome}")`
    : undefined
}

const NOMES = { VR: 'vale-refeição', VA: 'vale-alimentação' }
const COLUNAS = { VR: 'coluna VR / dia', VA: 'coluna VA' }
const ABA = 'Parâmetros DP → aba "Benefícios (VR / VA / VT)"'

type Zero = Pick<TotalDoVale, 'foraPorque' | 'foraMotivo'>

function porQueSemVale(pedido: PedidoDosVales, tipo: TipoDeVale, itens: readonly ItemDeAlimentacao[]): Zero {
  const { politica, perfil, dias } = pedido
  const semDias = porQueZeroDias(dias, tipo === 'VR' ? 'vr' : 'va')
  const propria = itens.find(({ foraPorque }) => foraPorque)?.foraPorque
  if (propria) return { foraPorque: propria, foraMotivo: 'regra' }
  if (itens.length)
    return { foraPorque: semDias ?? `zero dia de ${NOMES[tipo]} no mês`, foraMotivo: semDias ? 'sem-dias' : 'regra' }
  if (!politica.recuo)
    return {
      foraPorque: `a convenção (${politica.usadas.map(({ nome }) => nome).join(' / ')}) não prevê ${tipo} para esta categoria`,
      foraMotivo: 'convencao-nao-preve',
    }
  const motivo = politica.porQueRecuo || 'sem convenção'
  return perfil
    ? {
        foraPorque: `o perfil de benefício "${perfil.nome}" não tem valor de ${tipo} (${motivo})`,
        foraMotivo: 'perfil-sem-valor',
      }
    : { foraPorque: `sem perfil de benefício na ficha (${motivo})`, foraMotivo: 'sem-perfil' }
}

export interface TravaDoBeneficio {
  porque: string
  passos: string[]
}

/** Por que o vale saiu zero e como se resolve; nula quando não é caso de consertar nada. */
export function travaDoBeneficio(
  tipo: TipoDeVale,
  { foraPorque, foraMotivo }: Pick<TotalDoVale, 'foraPorque' | 'foraMotivo'>,
  perfil: string | undefined,
): TravaDoBeneficio | null {
  const coluna = COLUNAS[tipo]
  const ligar = 'Ou ligue a convenção da categoria em Convenções do Benefício'
  const passos: Partial<Record<MotivoDoZero, string[]>> = {
    'sem-perfil': [`Escolha o perfil de benefício na ficha e salve (ele precisa ter a ${coluna})`, ligar],
    'perfil-sem-valor': [`${ABA} → perfil "${perfil}" → ${coluna} → Salvar`, ligar],
    'convencao-nao-preve': [
      `Se a empresa dá ${tipo} mesmo assim: ${ABA} → ${perfil ? `perfil "${perfil}"` : 'o perfil da pessoa'} → ${coluna} → Salvar`,
      `Se esta pessoa não recebe ${tipo}, desmarque "Recebe ${NOMES[tipo]}" e salve a ficha`,
    ],
  }
  const conhecidos = foraMotivo ? passos[foraMotivo] : undefined
  return conhecidos ? { porque: foraPorque ?? '', passos: conhecidos } : null
}

function totalDoVale(pedido: PedidoDosVales, tipo: TipoDeVale, todos: readonly ItemDeAlimentacao[]): TotalDoVale {
  const itens = todos.filter(item => item.tipo === tipo)
  const somar = (campo: 'vales' | 'brutoCentavos' | 'descontoCentavos') =>
    itens.reduce((soma, item) => soma + item[campo], 0)
  const brutoCentavos = somar('brutoCentavos')
  return {
    vales: somar('vales'),
    valorUnitarioCentavos: (itens.find(({ vales }) => vales) ?? itens[0])?.valorUnitarioCentavos ?? 0,
    brutoCentavos,
    descontoCentavos: somar('descontoCentavos'),
    explicacao: itens.map(({ explicacao }) => explicacao),
    ...(brutoCentavos > 0 ? { foraPorque: null, foraMotivo: null } : porQueSemVale(pedido, tipo, itens)),
  }
}

/** O VR e o VA do mês pela convenção; o que ela não prevê, ou sem ela, pelo perfil de benefício. */
export function valesDeAlimentacao(pedido: PedidoDosVales): ValesDeAlimentacao {
  const { politica, perfil, posto } = pedido
  const avisos: string[] = perfil ? [...regrasDoPerfil(perfil).avisos] : []
  const doPosto = valoresAcimaDaConvencao(posto?.valeAcimaDaConvencao, avisos)
  const daConvencao = politica.usadas.flatMap(usada => {
    const { regras, recusadas } = conferirRegrasDeAlimentacao(usada)
    avisos.push(...recusadas)
    return regras.map(regra => itemDaConvencao(pedido, usada, regra, doPosto, avisos))
  })
  const cobertos = new Set(daConvencao.map(({ tipo }) => tipo))
  const completam = (['VR', 'VA'] as const).flatMap(tipo =>
    perfil && !cobertos.has(tipo) ? (itemDoPerfil(pedido, perfil, tipo, avisos) ?? []) : [],
  )
  const itens = [...daConvencao, ...completam]
  return {
    recuo: politica.recuo,
    vr: totalDoVale(pedido, 'VR', itens),
    va: totalDoVale(pedido, 'VA', itens),
    avisos: [...new Set(avisos)],
  }
}
