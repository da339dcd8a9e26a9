import type { Dia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { type Despesa, mesDaFolha, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { normalizarTexto, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CATEGORIA_DA_FOLHA_SEM_POSTO, CATEGORIAS_DA_PONTE, ehProvisaoDaFolha } from '@/folha/contas/categoriasDaFolha'
import { mascararCpf } from '@/folha/contracheques/documento'
import { ORIGEM_DA_RESCISAO } from '@/folha/rescisao/rescisaoConfirmada'
import { despesaDaFolha } from '../../custoDaFolha/despesaDaFolha'
import { baixasAEspera } from '../casar/baixasAEspera'
import { carimbosDoTitulo } from '../casar/carimbos'
import { paraCombinar } from '../casar/combinacoes'
import { distanciaEmDias, umaDespesa } from '../casar/titulo'
import { documentoDoMemo, favorecidoDoMemo } from './memo'
import type { FuncionarioDaLinha, LinhaLida, ParteDaFolha } from './tipos'

const NAO_E_SALARIO =
  /\b(fgts|inss|irrf|gps|darf|grrf|esocial|contribuicao|sindical|vt|vr|va|beneficios?|plano|seguro|vale[ -]?(transporte|refeicao|alimentacao))\b/

const DO_DECIMO = /\b13 ?[ºo°]|\bdecimo terceiro\b/

type DaFolha = Pick<Despesa, 'categoriaId' | 'origem' | 'descricao'>

/** A conta que se paga às pessoas, com um Pix a cada uma. */
export function ehSalarioDaFolha(despesa: DaFolha): boolean {
  const { categoriaId, origem } = despesa
  // O acerto de quem sai tem as suas contas, e nenhum outro dinheiro as paga.
  if (ehProvisaoDaFolha(despesa) || origem === ORIGEM_DA_RESCISAO) return false
  if (categoriaId === CATEGORIAS_DA_PONTE.salario) return true
  if (origem === ORIGEM_DA_PONTE && categoriaId === CATEGORIA_DA_FOLHA_SEM_POSTO) return true
  const descricao = normalizarTexto(despesa.descricao)
  const ehDecimo = categoriaId === CATEGORIAS_DA_PONTE.provisoes && DO_DECIMO.test(descricao)
  return !NAO_E_SALARIO.test(descricao) && (ehDecimo || /\b(folha|salarios?|sispag)\b/.test(descricao))
}

/** Sai do banco em muitas linhas: um Pix a cada pessoa, uma guia de cada imposto. */
export const pagaSeEmPartes = (despesa: DaFolha): boolean =>
  ehSalarioDaFolha(despesa) ||
  (despesa.origem === ORIGEM_DA_PONTE && despesa.categoriaId === CATEGORIAS_DA_PONTE.encargos)

const PAGA_SALARIOS = /\b(folha|salarios?|sispag(?! (fornec|tribut|titul|boleto|concess)))\b/
const PAGA_GUIAS = /\b(fgts|inss|gps|darf|grrf|esocial)\b/

/** As contas da folha que uma linha pode pagar, quando se sabe de que mês é o dinheiro. */
export interface ContasDaFolha {
  chave: string
  ids: ReadonlySet<string>
}

interface ComContasDaFolha {
  contasDaFolha?: ContasDaFolha
}

/** O que uma saída pode pagar da folha, pelo que se sabe dela ou pelo que o banco escreve. */
export function oQuePagaDaFolha({
  memo,
  funcionario,
  contasDaFolha,
}: Pick<LinhaLida, 'memo'> & Partial<Pick<LinhaLida, 'funcionario'>> & ComContasDaFolha): 'salarios' | 'guias' | null {
  if (funcionario || contasDaFolha) return 'salarios'
  const texto = normalizarTexto(memo)
  if (PAGA_GUIAS.test(texto)) return 'guias'
  return PAGA_SALARIOS.test(texto) ? 'salarios' : null
}

/** O texto de um débito que leva os salários de muita gente. "SISPAG" sozinho também paga a quem vier a seguir. */
export const saoSalariosDeMuitos = (memo: string): boolean =>
  oQuePagaDaFolha({ memo }) === 'salarios' &&
  !documentoDoMemo(memo) &&
  (/\b(folha|salarios?)\b/.test(normalizarTexto(memo)) || !favorecidoDoMemo(memo))

export const despesaDeFolha = (despesa: DaFolha & Pick<Despesa, 'status'>): boolean =>
  !/^(Cancelad[ao]|Pago)$/.test(despesa.status) && ehSalarioDaFolha(despesa)

export const textoDaDistancia = (dias: number): string =>
  dias ? `data a ${pluralizar(dias, 'dia', 'dias')} do vencimento` : 'mesma data do vencimento'

type DoFuncionario = Pick<LinhaLida, 'data' | 'valorCentavos'> &
  Partial<Pick<LinhaLida, 'fitid' | 'funcionario'>> &
  ComContasDaFolha

export const textoDoFuncionario = ({ nome, cpfDigitos }: FuncionarioDaLinha): string =>
  cpfDigitos
    ? `CPF de funcionário: ${nome} (${mascararCpf(cpfDigitos)})`
    : `valor, dia e nome do que se devia a ${nome}`

// O adiantamento sai no dia 20, uns quinze dias antes do vencimento da folha.
export const JANELA_DA_FOLHA = 20
const MAIS_PARTES = 4

const contasDaFolha = (quantas: number) => pluralizar(quantas, 'conta da folha', 'contas da folha')

/**
 * O banco não diz que um débito é da folha: quem vai criar uma despesa precisa de saber que há folha por baixar, ou paga à mão e
 * ainda sem as linhas que a explicam.
 */
export function avisoDaFolhaAberta(despesas: readonly Despesa[], dias: readonly Dia[]): string | null {
  const perto = ({ data }: { data: Dia }) => dias.some(dia => distanciaEmDias(data, dia) <= JANELA_DA_FOLHA)
  const daFolha = despesas.filter(
    despesa => !ehProvisaoDaFolha(despesa) && (despesaDaFolha(despesa) || ehSalarioDaFolha(despesa)),
  )
  const abertas = daFolha
    .map(despesa => paraCombinar(umaDespesa(despesa), ''))
    .filter(titulo => titulo.saldoCentavos > 0 && perto(titulo))
  const semLinha = daFolha.flatMap(despesa => baixasAEspera(umaDespesa(despesa))).filter(perto)
  const [emAberto, aMao] = [
    somaDe(abertas, ({ saldoCentavos }) => saldoCentavos),
    somaDe(semLinha, ({ valorCentavos }) => valorCentavos),
  ].map(formatarCentavos)
  const ha = [
    abertas.length && `${contasDaFolha(abertas.length)} em aberto, somando ${emAberto}`,
    semLinha.length &&
      `${contasDaFolha(new Set(semLinha.map(({ id }) => id)).size)} já com pagamento lançado à mão, e nele ${aMao} que nenhuma linha do banco explica`,
  ].filter(Boolean)
  if (!ha.length) return null
  return `Perto deste dia há ${ha.join('; e ')}. Se este dinheiro pagou salários, pensão, empréstimo, sindicato, FGTS ou impostos da folha, ${abertas.length ? 'dê baixa nelas' : 'ele já está contado'}: uma despesa nova contaria o gasto duas vezes.`
}

/** Prepara as folhas em aberto uma vez, e devolve quem acha as de cada linha: são milhares de Pix no mesmo dia. */
export function partesDaFolha(despesas: readonly Despesa[], contaId?: string) {
  const folhas = despesas.filter(despesaDeFolha).map(despesa => {
    const titulo = paraCombinar(umaDespesa(despesa), '')
    const competencia = mesDaFolha(despesa)
    const texto = `Parte da folha${competencia && ` ${mesBr(competencia)}`} — ${titulo.descricao}`
    const aberta = { texto: `folha em aberto: ${formatarCentavos(titulo.saldoCentavos)}`, forte: false }
    const jaPagou = new Set(carimbosDoTitulo(despesa, contaId).map(({ fitid, em }) => `${fitid}@${em}`))
    return { titulo, competencia, texto, aberta, jaPagou }
  })
  const pertoDe = (dia: Dia, contas: ContasDaFolha | undefined) =>
    folhas
      .map(folha => ({ ...folha, distanciaDias: distanciaEmDias(folha.titulo.data, dia) }))
      .filter(({ titulo, distanciaDias }) => (contas ? contas.ids.has(titulo.id) : distanciaDias <= JANELA_DA_FOLHA))
      .sort((a, b) => a.distanciaDias - b.distanciaDias || b.titulo.saldoCentavos - a.titulo.saldoCentavos)
  const porDia = new Map<string, ReturnType<typeof pertoDe>>()

  return (linha: DoFuncionario, jaOferecidas: readonly { id: string }[]): ParteDaFolha[] => {
    const partes: ParteDaFolha[] = []
    if (!linha.funcionario || linha.valorCentavos >= 0) return partes
    const { data, contasDaFolha } = linha
    const chave = `${data}/${contasDaFolha?.chave}`
    if (!porDia.has(chave)) porDia.set(chave, pertoDe(data, contasDaFolha))
    for (const { titulo, competencia, texto, aberta, jaPagou, distanciaDias } of porDia.get(chave)!) {
      const saldoDepoisCentavos = titulo.saldoCentavos + linha.valorCentavos
      if (
        saldoDepoisCentavos < 0 ||
        jaPagou.has(`${linha.fitid}@${data}`) ||
        jaOferecidas.some(({ id }) => id === titulo.id)
      )
        continue
      const quando = { texto: `${textoDaDistancia(distanciaDias)} da folha`, forte: false }
      const razoes = [{ texto: textoDoFuncionario(linha.funcionario), forte: true }, aberta, quando]
      if (partes.push({ titulo, competencia, texto, saldoDepoisCentavos, distanciaDias, razoes }) === MAIS_PARTES) break
    }
    return partes
  }
}
