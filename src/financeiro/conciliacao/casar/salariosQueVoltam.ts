import { type Dia, somarDias } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { normalizarTexto } from '@/data/texto/basico'
import { DIAS_ATE_PAGAR_DE_NOVO, podiaPagarSe } from '@/folha/pagamentos/devidoNoDia'
import { chaveDoPagamento, type Devido, ehPelaFolha, type OQueAFolhaDeve } from '@/folha/pagamentos/lerDevidos'
import type { ContaFinanceira } from '../../contas/tipos'
import { donosDoDocumento } from '../linhas/donoDoDocumento'
import { ehSalarioDaFolha, saoSalariosDeMuitos } from '../linhas/folha'
import { documentoDoMemo } from '../linhas/memo'
import type { LinhaPorExplicar, Livros } from './baixasDaLinha'
import { carimbosDoTitulo } from './carimbos'
import { provasDoIgnorado } from './jaFeitas'
import type { Recado } from './jaNosLivros'
import type { LinhaQueEntra } from './quemPagou'
import { distanciaEmDias, JANELA_DE_DIAS, tituloCancelado } from './titulo'

export const pagoHaPouco = ({ em }: { em: Dia }, data: Dia, dias = JANELA_DE_DIAS): boolean =>
  em <= data && em >= somarDias(data, -dias)

const MAIS_NOMES = 3
const O_QUE_VOLTOU: Record<OQueAFolhaDeve, [oQue: string, voltou: string]> = {
  adiantamento: ['o adiantamento', 'voltou'],
  salario: ['o salário', 'voltou'],
  complementar: ['a folha complementar', 'voltou'],
  ferias: ['as férias', 'voltaram'],
  decimo: ['o 13º', 'voltou'],
  rescisao: ['a rescisão', 'voltou'],
}

/** "voltou o salário de Ana ou de Bia": dos que podem ser, o que se pagou por último. */
export function qualVoltou(devidos: readonly Devido[]) {
  const pagos = devidos.filter(ehPelaFolha)
  const ultimo = pagos.at(-1)!
  const nomes = [...new Set(pagos.filter(({ oQue }) => oQue === ultimo.oQue).map(({ nome }) => nome))]
  const [oQue, voltou] = O_QUE_VOLTOU[ultimo.oQue]
  return { oQue: `${oQue} de ${nomes.slice(0, MAIS_NOMES).join(' ou de ')}`, voltou }
}

const DIZ_QUE_VOLTOU = /\b(devol|estorn)/
/** Também se devolve uma tarifa, ou uma compra. */
const NAO_ERA_UM_PAGAMENTO = /\b(tar(ifas?)?|iof|juros|encargos?|anuidade|compras?|cartao|boletos?|titulos?)\b/

export function dizQueVoltou(memo: string): boolean {
  const texto = normalizarTexto(memo)
  return DIZ_QUE_VOLTOU.test(texto) && !NAO_ERA_UM_PAGAMENTO.test(texto)
}

/** O fornecedor que devolve uma caução não devolve o que se mandou pagar a muita gente. */
export const nomeiaAlguemDeFora = (linha: LinhaQueEntra, cadastrados: Livros['cadastrados']): boolean =>
  !!documentoDoMemo(linha.memo) ||
  (!!cadastrados && donosDoDocumento(linha, cadastrados).some(({ empresaId }) => !empresaId))

/** De mais do que estes, já se acharia por acaso uma soma igual a outra coisa. */
const MAIS_PAGOS_DE_NOVO = 10
/** Os pares de uma folha grande somam quase tudo: qualquer devolução passaria pela de dois salários. */
const MAIS_SOMAS_A_TENTAR = 4_000

/** Um ou dois com esta soma. */
function umOuDois(centavos: number, porValor: ReadonlyMap<number, readonly Devido[]>): Devido[] | null {
  const [um] = porValor.get(centavos) ?? []
  if (um) return [um]
  for (const [valor, [primeiro]] of porValor) {
    const outro = porValor.get(centavos - valor)?.find(devido => devido !== primeiro)
    if (outro) return [primeiro!, outro]
  }
  return null
}

function conjuntosDe<T>(quais: readonly T[]): T[][] {
  const todos: T[][] = [[]]
  for (const um of quais) todos.push(...todos.map(outros => [...outros, um]))
  return todos
}

interface Movimento {
  data: Dia
  valorCentavos: number
  contaId?: string | null
  /** Sem ela, alguém o ignorou. */
  linha?: LinhaPorExplicar
}

type OndePassou = Pick<Livros, 'contas' | 'contaId' | 'transferencias' | 'porResolver' | 'porResolverNoutras'>

/**
 * O que passou pelas contas da casa e nada explica: o que espera por alguém, e o que se ignorou sem só ter mudado de conta. O que
 * voltou a uma paga-se muitas vezes por outra.
 */
export function movimentosSoltos(onde: OndePassou): Movimento[] {
  const { contas = [], contaId, transferencias = [], porResolver = [], porResolverNoutras = [] } = onde
  const soMudou = (conta: string, data: Dia, centavos: number) =>
    transferencias.some(
      um =>
        um.valorCentavos === Math.abs(centavos) &&
        (centavos > 0 ? um.paraContaId : um.deContaId) === conta &&
        distanciaEmDias(um.em, data) <= JANELA_DE_DIAS,
    )
  const comConta = (linha: LinhaPorExplicar, qual: string | null | undefined): Movimento => ({
    data: linha.data,
    valorCentavos: linha.valorCentavos,
    contaId: qual,
    linha,
  })
  return [
    ...porResolver.map(linha => comConta(linha, contaId)),
    ...porResolverNoutras.map(linha => comConta(linha, linha.contaId)),
    ...contas
      .filter(({ tipo }) => tipo !== 'cartao')
      .flatMap(conta =>
        provasDoIgnorado(conta).flatMap(({ data, valorCentavos }) =>
          valorCentavos === null || soMudou(conta.id, data, valorCentavos)
            ? []
            : { data, valorCentavos, contaId: conta.id },
        ),
      ),
  ]
}

/** Se antes deste dia se ignorou alguma entrada que ainda agora se possa pagar outra vez. */
export const podeTerVoltadoAntes = (contas: readonly ContaFinanceira[], dia: Dia): boolean =>
  contas.some(conta =>
    provasDoIgnorado(conta).some(
      ({ data, valorCentavos }) =>
        (valorCentavos ?? 0) > 0 && data < dia && pagoHaPouco({ em: data }, dia, DIAS_ATE_PAGAR_DE_NOVO),
    ),
  )

/**
 * O que o banco levou numa soma e não conseguiu pagar, devolve-o muitas vezes também numa soma. Quem diz que salários são: os que já se
 * pagaram outra vez, e até dois que ainda se vão pagar.
 */
export function procuradorDosQueVoltamJuntos(livros: Livros) {
  const { devidos = [], despesas } = livros
  function preparar() {
    const soltos = movimentosSoltos(livros)
    const casadas = despesas
      .filter(um => ehSalarioDaFolha(um) && !tituloCancelado(um))
      .flatMap(um => carimbosDoTitulo(um))
      .map(({ em: data, memo, rateio }) => ({ data, memo, valorCentavos: -(rateio?.parteCentavos ?? 0) }))
    const pelaFolha = devidos.filter(um => ehPelaFolha(um) && um.funcionarioId)
    return {
      passaram: agruparPor(soltos, ({ valorCentavos }) => valorCentavos),
      deMuitos: [...casadas, ...soltos.flatMap(({ linha }) => linha ?? [])].filter(
        um => um.valorCentavos < 0 && saoSalariosDeMuitos(um.memo),
      ),
      pagamentos: [...agruparPor(pelaFolha, chaveDoPagamento).values()],
    }
  }
  let preparado: ReturnType<typeof preparar> | undefined

  return ({ data, valorCentavos, memo = '' }: Pick<Movimento, 'data' | 'valorCentavos'> & { memo?: string }) => {
    if (!devidos.length || valorCentavos <= 0) return []
    preparado ??= preparar()
    const { passaram, deMuitos, pagamentos } = preparado
    for (const deles of pagamentos) {
      const [pagamento] = deles
      if (!pagoHaPouco(pagamento!, data)) continue
      const levou = -somaDe(
        deMuitos.filter(um => podiaPagarSe(pagamento!, um.data)),
        um => um.valorCentavos,
      )
      // Enquanto sobrar quem não estivesse nessas somas, o que se paga a um só pode ser a primeira vez.
      if (!levou || levou + valorCentavos <= somaDe(deles, um => um.centavos)) continue
      const iguais = agruparPor(deles, um => um.centavos)
      const pagosDeNovo = [...iguais].flatMap(([centavos, quais]) =>
        quais.slice(0, passaram.get(-centavos)?.filter(um => um.data >= data).length ?? 0),
      )
      const conjuntos = conjuntosDe(pagosDeNovo.slice(0, MAIS_PAGOS_DE_NOVO)).map(juntos => ({
        juntos,
        falta: valorCentavos - somaDe(juntos, um => um.centavos),
      }))
      const inteiro = conjuntos.find(({ falta, juntos }) => !falta && juntos[1])
      if (inteiro) return inteiro.juntos
      const porPagar = agruparPor(
        deles.filter(um => !pagosDeNovo.includes(um)),
        um => um.centavos,
      )
      const somas = (porPagar.size * (porPagar.size + 3)) / 2
      const quantos = saoSalariosDeMuitos(memo) ? conjuntos.length : Math.floor(MAIS_SOMAS_A_TENTAR / somas)
      for (const { juntos, falta } of conjuntos.reverse().slice(0, quantos)) {
        const outros = falta > 0 && umOuDois(falta, porPagar)
        if (outros && juntos.length + outros.length > 1) return [...juntos, ...outros]
      }
    }
    return []
  }
}

/** O banco leva os salários todos numa linha, e devolve o de quem mudou de conta. */
export function recadoDosSalariosQueVoltam(livros: Livros) {
  const porValor = agruparPor(
    (livros.devidos ?? []).filter(ehPelaFolha).filter(({ funcionarioId }) => funcionarioId),
    ({ centavos }) => centavos,
  )
  const queVoltamJuntos = procuradorDosQueVoltamJuntos(livros)
  const { cadastrados } = livros
  const quemSeNomeia = (linha: LinhaQueEntra) =>
    linha.funcionario || !cadastrados ? [] : donosDoDocumento(linha, cadastrados)
  /** De um cliente, ou de um fornecedor, só se o banco disser que é uma devolução. */
  const ehDeOutro = (linha: LinhaQueEntra) =>
    !dizQueVoltou(linha.memo) &&
    (!!linha.clienteId || DIZ_QUE_VOLTOU.test(normalizarTexto(linha.memo)) || quemSeNomeia(linha).length > 0)
  return (linha: LinhaQueEntra): Recado[] => {
    const { data, valorCentavos, memo, funcionario } = linha
    if (ehDeOutro(linha)) return []
    const iguais = porValor.get(valorCentavos)?.filter(um => pagoHaPouco(um, data)) ?? []
    // Quem traz o documento de outro não está a devolver um salário.
    const dela = iguais.filter(um => (funcionario ? um.funcionarioId === funcionario.id : !documentoDoMemo(memo)))
    if (dela.length) {
      const { oQue, voltou } = qualVoltou(dela)
      const texto = `Pode ser ${oQue}, que ${voltou}: ignore esta linha e também a do novo pagamento.`
      return [{ texto, salariosQueVoltaram: [valorCentavos] }]
    }
    const juntos =
      !funcionario && dizQueVoltou(memo) && !nomeiaAlguemDeFora(linha, cadastrados) ? queVoltamJuntos(linha) : []
    if (!juntos.length) return []
    const [oQue, voltou] = O_QUE_VOLTOU[juntos.find(ehPelaFolha)!.oQue]
    const texto = `Pode ser ${oQue} de várias pessoas, que ${voltou}: ignore esta linha e também as dos novos pagamentos.`
    return [{ texto, salariosQueVoltaram: juntos.map(({ centavos }) => centavos) }]
  }
}
