import type { Dia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { normalizarTexto, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CATEGORIA_DA_FOLHA_SEM_POSTO, CATEGORIAS_DA_PONTE, ehProvisaoDaFolha } from '../../custoDaFolha/categorias'
import { despesaDaFolha } from '../../custoDaFolha/despesaDaFolha'
import { type Despesa, ORIGEM_DA_PONTE } from '../../despesa'
import { carimbosDoTitulo } from '../casar/carimbos'
import { paraCombinar } from '../casar/combinacoes'
import { distanciaEmDias } from '../casar/titulo'
import type { LinhaLida, ParteDaFolha } from './tipos'

const NAO_E_SALARIO =
  /\b(fgts|inss|irrf|gps|darf|grrf|esocial|contribuicao|sindical|vt|vr|va|beneficios?|plano|seguro|vale[ -]?(transporte|refeicao|alimentacao))\b/

export function despesaDeFolha(despesa: Pick<Despesa, 'status' | 'categoriaId' | 'origem' | 'descricao'>): boolean {
  const { status, categoriaId, origem } = despesa
  if (/^(Cancelad[ao]|Pago)$/.test(status) || ehProvisaoDaFolha(despesa)) return false
  if (categoriaId === CATEGORIAS_DA_PONTE.salario) return true
  if (origem === ORIGEM_DA_PONTE && categoriaId === CATEGORIA_DA_FOLHA_SEM_POSTO) return true
  const descricao = normalizarTexto(despesa.descricao)
  return !NAO_E_SALARIO.test(descricao) && /\b(folha|salarios?|sispag)\b/.test(descricao)
}

export const textoDaDistancia = (dias: number): string =>
  dias ? `data a ${pluralizar(dias, 'dia', 'dias')} do vencimento` : 'mesma data do vencimento'

export const textoDoFuncionario = ({ funcionario, documento }: LinhaLida): string =>
  `CPF de funcionário: ${funcionario?.nome} (${documento?.mascarado})`

// O adiantamento sai no dia 20, uns quinze dias antes do vencimento da folha.
const JANELA_DA_FOLHA = 20
const MAIS_PARTES = 4

/** O banco não diz que um débito é da folha: quem vai criar uma despesa precisa de saber que há folha por baixar. */
export function avisoDaFolhaAberta(despesas: readonly Despesa[], dias: readonly Dia[]): string | null {
  const perto = ({ data }: { data: Dia }) => dias.some(dia => distanciaEmDias(data, dia) <= JANELA_DA_FOLHA)
  const abertas = despesas
    .filter(despesa => !ehProvisaoDaFolha(despesa) && (despesaDaFolha(despesa) || despesaDeFolha(despesa)))
    .map(despesa => paraCombinar('despesa', despesa, ''))
    .filter(titulo => titulo.saldoCentavos > 0 && perto(titulo))
  if (!abertas.length) return null
  const contas = pluralizar(abertas.length, 'conta da folha', 'contas da folha')
  const total = formatarCentavos(somaDe(abertas, ({ saldoCentavos }) => saldoCentavos))
  return `Perto deste dia há ${contas} em aberto, somando ${total}. Se este dinheiro pagou salários, FGTS ou impostos da folha, dê baixa nelas: uma despesa nova contaria o gasto duas vezes.`
}

/** Prepara as folhas em aberto uma vez, e devolve quem acha as de cada linha: são milhares de Pix no mesmo dia. */
export function partesDaFolha(despesas: readonly Despesa[], contaId?: string) {
  const folhas = despesas.filter(despesaDeFolha).map(despesa => {
    const titulo = paraCombinar('despesa', despesa, '')
    const competencia = despesa.competenciaFolha || despesa.dataCompetencia?.slice(0, 7) || ''
    const texto = `Parte da folha${competencia && ` ${mesBr(competencia)}`} — ${titulo.descricao}`
    const aberta = { texto: `folha em aberto: ${formatarCentavos(titulo.saldoCentavos)}`, forte: false }
    const jaPagou = new Set(carimbosDoTitulo(despesa, contaId).map(({ fitid }) => fitid))
    return { titulo, competencia, texto, aberta, jaPagou }
  })
  const pertoDe = (dia: Dia) =>
    folhas
      .map(folha => ({ ...folha, distanciaDias: distanciaEmDias(folha.titulo.data, dia) }))
      .filter(({ distanciaDias }) => distanciaDias <= JANELA_DA_FOLHA)
      .sort((a, b) => a.distanciaDias - b.distanciaDias || b.titulo.saldoCentavos - a.titulo.saldoCentavos)
  const porDia = new Map<Dia, ReturnType<typeof pertoDe>>()

  return (linha: LinhaLida, jaOferecidas: readonly { id: string }[]): ParteDaFolha[] => {
    const partes: ParteDaFolha[] = []
    if (!linha.funcionario || linha.valorCentavos >= 0) return partes
    if (!porDia.has(linha.data)) porDia.set(linha.data, pertoDe(linha.data))
    for (const { titulo, competencia, texto, aberta, jaPagou, distanciaDias } of porDia.get(linha.data)!) {
      const saldoDepoisCentavos = titulo.saldoCentavos + linha.valorCentavos
      if (saldoDepoisCentavos < 0 || jaPagou.has(linha.fitid) || jaOferecidas.some(({ id }) => id === titulo.id))
        continue
      const quando = { texto: `${textoDaDistancia(distanciaDias)} da folha`, forte: false }
      const razoes = [{ texto: textoDoFuncionario(linha), forte: true }, aberta, quando]
      if (partes.push({ titulo, competencia, texto, saldoDepoisCentavos, distanciaDias, razoes }) === MAIS_PARTES) break
    }
    return partes
  }
}
