import { somaDe } from '@/data/empresa/somaDe'
import type { CarimboDaConciliacao } from '@/data/lancamentos/conciliacao'
import type { ContaFinanceira } from '../../contas/tipos'
import { JANELA_DA_FOLHA, pagaSeEmPartes } from '../linhas/folha'
import { type BaixaAEspera, baixasAEspera, ehDeOutraConta, podeSerDaConta } from './baixasAEspera'
import { carimbar, novoCarimbo, temCarimboDaLinha } from './carimbos'
import type { Titulo, TransacaoDoExtrato } from './tipos'
import {
  BAIXAS_DO_LADO,
  type Baixa,
  baixasDoTitulo,
  baixasQueFicam,
  comMudanca,
  descricaoDoTitulo,
  distanciaEmDias,
  fechaOTitulo,
  JANELA_DE_DIAS,
  ladoDaLinha,
  type MudancaDoTitulo,
  posicaoDaBaixa,
} from './titulo'

/** `parte`: a linha é um pedaço da folha paga de uma vez. `ajuste`: o banco levou um pouco mais, ou menos. */
export type ComoConfirma = 'igual' | 'parte' | 'ajuste'

type LinhaDaBaixa = Pick<TransacaoDoExtrato, 'data' | 'valorCentavos'>

/** Sai do banco aos poucos, e cada linha leva uma parte. */
const ehPagaEmPartes = ({ lado, registro }: Titulo): boolean => lado === 'despesa' && pagaSeEmPartes(registro)

export function comoConfirma({ titulo, valorCentavos }: BaixaAEspera, linha: LinhaDaBaixa): ComoConfirma | null {
  const daLinha = Math.abs(linha.valorCentavos)
  if (valorCentavos === daLinha) return 'igual'
  // O que um cliente pagou a mais ou a menos pode ser retenção: só quem cuida da fatura o sabe.
  if (titulo.lado === 'fatura') return null
  if (valorCentavos > daLinha && ehPagaEmPartes(titulo)) return 'parte'
  return fechaOTitulo(titulo, valorCentavos, linha) ? 'ajuste' : null
}

type DoBanco = Pick<Baixa, 'valorCentavos' | 'encargosCentavos' | 'aMaisCentavos' | 'contaBancariaId' | 'entreEmpresas'>

/** O que a linha mudou, e volta ao desfazê-la. */
interface AntesDaConfirmacao {
  /** A do título. */
  contaBancariaId: string | null
  baixa: DoBanco
  parte?: true
  descontoCentavos?: number | null
}

const semOQueEDoBanco = ({
  encargosCentavos: _e,
  aMaisCentavos: _a,
  contaBancariaId: _c,
  entreEmpresas: _m,
  ...baixa
}: Baixa) => baixa

const oQueEDoBanco = ({
  valorCentavos,
  encargosCentavos,
  aMaisCentavos,
  contaBancariaId,
  entreEmpresas,
}: Baixa): DoBanco => ({
  valorCentavos,
  ...(encargosCentavos && { encargosCentavos }),
  ...(aMaisCentavos && { aMaisCentavos }),
  ...(contaBancariaId && { contaBancariaId }),
  ...(entreEmpresas && { entreEmpresas }),
})

function naConta(baixa: Baixa, contaBancariaId: string | null): Baixa {
  if (!contaBancariaId || baixa.contaBancariaId === contaBancariaId) return baixa
  // O empréstimo entre empresas era com a outra conta.
  const { entreEmpresas: _, ...semEmprestimo } = baixa
  return { ...semEmprestimo, contaBancariaId }
}

/** As baixas do título com a que a linha explica como o banco a mostra: a conta, o valor e os juros. */
function comoNoBanco(baixa: Baixa, como: ComoConfirma, valorCentavos: number, contaId: string | null) {
  const nova = naConta(baixa, contaId)
  if (como === 'igual') return { nova }
  if (como === 'parte') {
    const resto = { ...baixa, valorCentavos: baixa.valorCentavos - valorCentavos }
    return { nova: { ...nova, valorCentavos, encargosCentavos: 0 }, resto }
  }
  const encargos = (baixa.encargosCentavos ?? 0) + valorCentavos - baixa.valorCentavos
  const desconto = Math.max(0, -encargos)
  return { nova: { ...nova, valorCentavos, encargosCentavos: Math.max(0, encargos) }, desconto }
}

function mudancaDaBaixa(espera: BaixaAEspera, como: ComoConfirma, valorCentavos: number, contaId: string | null) {
  const { titulo, posicao } = espera
  const { lado, registro } = titulo
  const baixas = baixasDoTitulo(titulo)
  const baixa = baixas[posicao]!
  const { nova, resto, desconto } = comoNoBanco(baixa, como, valorCentavos, contaId)
  // A última parte de uma folha é igual, ou quase, ao que restava dela.
  const parte = ehPagaEmPartes(titulo)
  if (nova === baixa && !parte) return {}
  const depois = resto ? [...baixas.with(posicao, resto), nova] : baixas.with(posicao, nova)
  const descontoCentavos = desconto && (registro.descontoCentavos ?? 0) + desconto
  const antes: AntesDaConfirmacao = {
    contaBancariaId: registro.contaBancariaId ?? null,
    baixa: oQueEDoBanco(resto ? { ...baixa, valorCentavos, encargosCentavos: 0 } : baixa),
    ...(parte && { parte }),
    ...(desconto && { descontoCentavos: registro.descontoCentavos ?? null }),
  }
  const patch = {
    [BAIXAS_DO_LADO[lado]]: depois,
    ...(como === 'ajuste' && { valorPagoCentavos: somaDe(depois, um => um.valorCentavos) }),
    ...(descontoCentavos && { descontoCentavos }),
    // O título só leva a conta quando nenhuma outra baixa fica sem a sua.
    ...(depois.every(um => um.contaBancariaId) && { contaBancariaId: depois.at(-1)!.contaBancariaId! }),
  }
  return { patch, antes, ajusteCentavos: como === 'ajuste' ? desconto || baixa.valorCentavos - valorCentavos : 0 }
}

interface Pedido {
  titulo: Titulo
  transacao: TransacaoDoExtrato
  contaId: string | null
  contas?: readonly ContaFinanceira[]
  /** O valor da baixa, se não é o da linha. */
  baixaCentavos?: number
  /** Quanto dela é desta linha, se não é toda. */
  parteCentavos?: number
  /** Quantos títulos a linha confirma: de vários, cada um tem a sua parte dela. */
  titulos?: number
}

/** O dinheiro já estava lançado: a linha carimba-o, e diz o que só o banco sabe. */
export function confirmarBaixa(pedido: Pedido): {
  patch: MudancaDoTitulo | null
  recusa: string | null
  aviso: string | null
} {
  const { titulo, transacao, contaId, contas = [], titulos = 1 } = pedido
  const descricao = descricaoDoTitulo(titulo)
  const totalCentavos = Math.abs(transacao.valorCentavos)
  const { baixaCentavos = totalCentavos } = pedido
  const parteCentavos = titulos > 1 ? (pedido.parteCentavos ?? baixaCentavos) : totalCentavos
  const recusar = (recusa: string) => ({ patch: null, recusa, aviso: null })
  if (temCarimboDaLinha(titulo.registro, transacao, contaId))
    return recusar(`O título ${descricao} já está casado com esta linha.`)
  const janela = ehPagaEmPartes(titulo) ? JANELA_DA_FOLHA : JANELA_DE_DIAS
  const [espera] = baixasAEspera(titulo)
    .filter(podeSerDaConta(contaId, contas))
    .map(uma => ({ ...uma, distancia: distanciaEmDias(uma.data, transacao.data) }))
    .filter(uma => uma.valorCentavos === baixaCentavos && uma.distancia <= janela)
    .sort(
      (a, b) => Number(ehDeOutraConta(a, contaId)) - Number(ehDeOutraConta(b, contaId)) || a.distancia - b.distancia,
    )
  const como = espera && comoConfirma(espera, { data: transacao.data, valorCentavos: parteCentavos })
  if (!como || titulo.lado !== ladoDaLinha(transacao))
    return recusar(`${descricao} não tem mais uma baixa deste valor à espera do banco — a tela foi atualizada.`)
  const { patch, antes, ajusteCentavos } = mudancaDaBaixa(espera, como, parteCentavos, contaId)
  const carimbo: CarimboDaConciliacao = {
    ...novoCarimbo(titulo.registro, transacao, contaId),
    rateio: { titulos, totalCentavos, parteCentavos, ...(ajusteCentavos && { ajusteCentavos }) },
    baixaEm: espera.data,
    ...(antes && { antes: { ...antes } }),
  }
  const { campos, aviso, recusa } = carimbar(titulo.registro, carimbo, descricao)
  return recusa ? recusar(recusa) : { patch: { ...campos, ...patch }, recusa: null, aviso }
}

/** A parte que volta junta-se ao resto da folha de onde saiu, se ainda há resto à espera do banco. */
function juntarAoResto(titulo: Titulo, posicao: number): readonly Baixa[] {
  const baixas = baixasDoTitulo(titulo)
  const parte = baixas[posicao]!
  // Sem ela na lista: as outras linhas podem explicar partes iguais.
  const outras = baixas.toSpliced(posicao, 1)
  const resto =
    outras.length > 0 &&
    baixasAEspera(comMudanca(titulo, { [BAIXAS_DO_LADO[titulo.lado]]: outras })).find(
      uma => uma.data === parte.em.slice(0, 10) && (uma.contaBancariaId || null) === (parte.contaBancariaId || null),
    )
  if (!resto) return baixas
  const doResto = outras[resto.posicao]!
  const encargosCentavos = (doResto.encargosCentavos ?? 0) + (parte.encargosCentavos ?? 0)
  return outras.with(resto.posicao, {
    ...doResto,
    valorCentavos: doResto.valorCentavos + parte.valorCentavos,
    ...(encargosCentavos && { encargosCentavos }),
  })
}

/** O que a linha mudou na baixa que confirmou volta a ser como era. `semALinha` é o título já sem o carimbo dela. */
export function desfazerConfirmacao(semALinha: Titulo, carimbo: CarimboDaConciliacao): MudancaDoTitulo {
  const { antes, baixaEm, rateio, contaId } = carimbo
  if (!antes) return {}
  const { baixa, parte, contaBancariaId } = antes as unknown as AntesDaConfirmacao
  const { lado, registro } = semALinha
  const baixas = baixasDoTitulo(semALinha)
  // O extrato sem conta deixou a baixa na que ela tinha.
  const contaDela = contaId ?? baixa.contaBancariaId
  const parteCentavos = rateio?.parteCentavos ?? 0
  const dela = posicaoDaBaixa(
    baixas,
    uma =>
      uma.em.slice(0, 10) === baixaEm &&
      uma.valorCentavos === parteCentavos &&
      (uma.contaBancariaId || undefined) === contaDela,
    carimbo,
  )
  if (dela < 0) return {}
  const campo = BAIXAS_DO_LADO[lado]
  const comoEra = baixas.with(dela, { ...semOQueEDoBanco(baixas[dela]!), ...baixa })
  const depois = parte ? juntarAoResto(comMudanca(semALinha, { [campo]: comoEra }), dela) : comoEra
  // A baixa que volta a não dizer a sua é da que o título tinha então.
  const volta = !baixa.contaBancariaId || registro.contaBancariaId === contaId
  const doTitulo = volta ? contaBancariaId : registro.contaBancariaId
  // Desfeitas fora de ordem, essa pode ser a de outra linha que também já se desfez.
  const aindaVale = depois.some(uma => !uma.contaBancariaId || uma.contaBancariaId === doTitulo)
  const conta = aindaVale ? doTitulo : depois.findLast(uma => uma.contaBancariaId)?.contaBancariaId
  return {
    [campo]: baixasQueFicam(semALinha, [...depois]),
    ...(baixa.valorCentavos !== parteCentavos && { valorPagoCentavos: somaDe(depois, um => um.valorCentavos) }),
    contaBancariaId: conta || undefined,
  }
}
