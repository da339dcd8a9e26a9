/*
 * Refuses to create an entry from a bank line when the events side already accounts for the money.
 * The line's sign picks the path: money in is compared with event invoices, money out with the Pix
 * of payment remittances. If no title matches, a second check looks for returned or still unpaid
 * daily wages. A refusal is thrown as RecusaDoJaLancado, and the user's access decides whether its
 * text names the entry or stays generic.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Empresa } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import type { Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { faturaDeEventoComoFatura } from '@/eventos/faturas/faturaDeEventoComoFatura'
import { diariasQuePodeTerPago } from '@/eventos/livros/servidor/lerDiariasPorPagar'
import { foiAoBanco } from '@/eventos/pagamentoDaPresenca'
import type { DiariaDeEvento, FaturaDeEvento, RemessaDeEvento } from '@/eventos/tiposDaNoite'
import { veValores } from '@/sessao/permissoes/direitos'
import { alcancaEmpresa, estaAoAlcance } from '@/sessao/permissoes/limites'
import { avisoDoJaLancado, jaNosLivros, tituloExato } from '../../casar/jaNosLivros'
import { ehOArquivoInteiro, pixDasRemessas, remessaDoPix } from '../../casar/pixDasRemessas'
import { RecusaDoJaLancado } from '../../casar/recusa'
import { dizQueVoltou } from '../../casar/salariosQueVoltam'
import type { LinhaNaMesa } from '../../casar/servidor/executarNaLinha'
import { lerPix } from '../../casar/servidor/mesa'
import type { Titulos, TransacaoDoExtrato } from '../../casar/tipos'
import { JANELA_DE_DIAS } from '../../casar/titulo'
import { type PorDocumento, quemSeConhece } from '../donoDoDocumento'
import { lerCadastros } from './recusarOJaLancado'

/** A página não mostrou este dinheiro a quem não o alcança: a recusa não diz de quem é. */
const DE_OUTRO_ACESSO =
  'Este valor é o de um lançamento dos eventos que o seu acesso não mostra. Criar outro contaria o dinheiro duas vezes: peça a quem cuida do dinheiro dos eventos que case esta linha.'

/** Os Pix das remessas canceladas cujas diárias se pagaram de novo noutra, com a forma que tinham nelas. */
async function pagosDuasVezes({ t, raiz }: Pick<LinhaNaMesa, 't' | 'raiz'>, remessas: readonly RemessaDeEvento[]) {
  const canceladas = remessas.filter(({ status }) => status === 'cancelada')
  const ids = canceladas.flatMap(({ presencaIds }) => presencaIds)
  // Without cancelled remittances holding wages there is nothing to look up, so the `in` query is
  // not sent with an empty list.
  if (!ids.length) return []
  const lidas = await t.buscar<DiariaDeEvento>(`${raiz}/eventos_diarias`, { filtros: [[CAMPO_ID, 'in', ids]] })
  // A wage now in another remittance is copied back under the cancelled one as pending. If d was
  // in cancelled r1 and later went to the bank in r2, the copy says r1, so the Pix is rebuilt as
  // r1 would have sent it. The stored record is not touched.
  const diarias = canceladas.flatMap(({ id: remessaId, presencaIds }) =>
    lidas
      .filter(diaria => presencaIds.includes(diaria.id) && foiAoBanco(diaria) && diaria.remessaId !== remessaId)
      .map((diaria): DiariaDeEvento => ({ ...diaria, remessaId, pagamento: 'pendente' })),
  )
  return pixDasRemessas(canceladas, diarias, await t.buscar<Empresa>(`${raiz}/empresas`))
}

/** Só o valor exato: o dinheiro dos eventos não tem desconto nem juros. */
function acharExato(titulos: Titulos, linha: TransacaoDoExtrato, contaId: string | undefined) {
  // An empty result flows on as it is, which lets the caller's `??` chain try the next
  // explanation.
  const resposta = jaNosLivros({ ...titulos, contaId })(linha)
  const exato = tituloExato(resposta)
  return exato && { titulo: exato.titulo, aviso: avisoDoJaLancado(resposta, linha)! }
}

/**
 * Keeps the matched title but replaces the notice: this match means the person was paid twice, so
 * creating the expense for the excess is the advice here. `Math.abs` removes the minus sign of the
 * outgoing line.
 */
const comoRepetido = (achado: ReturnType<typeof acharExato>, valorCentavos: number) =>
  achado && {
    ...achado,
    aviso: `${achado.titulo.descricao}: pagou-se de novo por outra remessa, e a pessoa recebeu duas vezes. Combine com ela a devolução de ${formatarCentavos(Math.abs(valorCentavos))}, e crie a despesa do que saiu a mais.`,
  }

/** O arquivo a que só falta um Pix: o banco recusou-o, e o retorno que o diz ainda não se leu. */
function acharSemUm(pix: readonly Despesa[], linha: TransacaoDoExtrato) {
  // Tries the whole-file titles in turn, comparing the line with the Pix of that one remittance so
  // that payments of different files are not combined. The first remittance to yield a message
  // wins.
  for (const titulo of pix.filter(ehOArquivoInteiro)) {
    const despesas = pix.filter(({ id }) => remessaDoPix(id).remessaId === remessaDoPix(titulo.id).remessaId)
    const [recado] = jaNosLivros({ faturas: [], despesas })(linha).recados
    if (recado) return { titulo, aviso: recado.texto }
  }
  return null
}

/**
 * Last check for money going out: daily wages that this line may have paid although no remittance
 * matched. A user who may not see amounts is still refused, with the generic text.
 */
async function recusarDiariaPorPagar(mesa: LinhaNaMesa): Promise<void> {
  const { linha, conta, contexto } = mesa
  const despesas = await diariasQuePodeTerPago(mesa, contexto.banco, linha.data)
  const resposta = jaNosLivros({ faturas: [], despesas, contaId: conta?.id })(linha)
  const aviso = avisoDoJaLancado(resposta, linha)
  if (aviso) throw new RecusaDoJaLancado(veValores(contexto.ator) ? aviso : DE_OUTRO_ACESSO)
}

/**
 * Both ends are inclusive in the queries that use this pair.
 */
const emVolta = ({ linha }: LinhaNaMesa): [Dia, Dia] => [
  somarDias(linha.data, -JANELA_DE_DIAS),
  somarDias(linha.data, JANELA_DE_DIAS),
]

function lerRemessas(mesa: LinhaNaMesa): Promise<RemessaDeEvento[]> {
  const [de, ate] = emVolta(mesa)
  return mesa.t.buscar<RemessaDeEvento>(`${mesa.raiz}/eventos_remessas`, {
    filtros: [
      ['data', '>=', de],
      ['data', '<=', ate],
    ],
  })
}

/** O que o banco devolve de uma diária não é uma venda, ainda que alguém escolha um cliente. */
async function recusarDiariaDevolvida(mesa: LinhaNaMesa): Promise<void> {
  const { t, raiz, linha, conta, contexto } = mesa
  // Unless the memo says that money came back, an incoming line is let through here without
  // further reads.
  if (!dizQueVoltou(linha.memo)) return
  const remessas = await lerRemessas(mesa)
  const despesas = (await lerPix(t, raiz, remessas)).filter(um => passaNaEmpresa(um.empresaId, conta?.empresaId))
  const perguntar = (cadastrados?: PorDocumento) =>
    jaNosLivros({ faturas: [], despesas, contaId: conta?.id, cadastrados })(linha).recados[0]
  // Saber de quem é o dinheiro só tira o que se diria dele: o cadastro lê-se quando há o que dizer.
  const { clientes, fornecedores } = perguntar() ? await lerCadastros(mesa) : { clientes: [], fornecedores: [] }
  const recado = perguntar(quemSeConhece(clientes, fornecedores))
  if (!recado) return
  const { ator } = contexto
  // The message is not traced back to one remittance, so the user must reach every remittance
  // read. A single one out of reach switches to the generic text.
  const mostra = remessas.every(um => estaAoAlcance('eventos_remessas', ator, { id: um.id, dados: { ...um } }))
  throw new RecusaDoJaLancado(veValores(ator) && mostra ? recado.texto : DE_OUTRO_ACESSO)
}

/**
 * Returns quietly when nothing explains the line, and otherwise throws before an entry is created.
 */
export async function recusarDinheiroDeEvento(mesa: LinhaNaMesa): Promise<void> {
  const { t, raiz, linha, conta, contexto } = mesa
  const [de, ate] = emVolta(mesa)
  // A zero amount counts as money out.
  const entrou = linha.valorCentavos > 0
  // Issued invoices are read whatever their date, since payment may come late. Paid ones are
  // bounded by `pagoEm` around the line.
  const abertas = entrou
    ? await t.buscar<FaturaDeEvento>(`${raiz}/eventos_faturas`, { filtros: [['status', '==', 'emitida']] })
    : []
  const pagas = entrou
    ? await t.buscar<FaturaDeEvento>(`${raiz}/eventos_faturas`, {
        filtros: [
          ['pagoEm', '>=', de],
          ['pagoEm', '<=', ate],
        ],
      })
    : []
  const remessas = entrou ? [] : await lerRemessas(mesa)
  // Applied to the Pix titles, not to the invoices, whose company is checked further down when
  // choosing the refusal text.
  const daEmpresa = ({ empresaId }: { empresaId?: string }) => passaNaEmpresa(empresaId, conta?.empresaId)
  const titulos = {
    faturas: [...abertas, ...pagas].map(faturaDeEventoComoFatura),
    despesas: (await lerPix(t, raiz, remessas)).filter(daEmpresa),
  }
  // Kept as a function so that its reads happen only when the exact match fails. For incoming
  // money `remessas` is empty and it yields nothing.
  const repetidos = async () => (await pagosDuasVezes({ t, raiz }, remessas)).filter(daEmpresa)
  // The order sets which explanation wins: a live title of the exact amount, then a cancelled
  // remittance paid again, then a file short of one Pix. Putting the second first would accuse
  // someone of being paid twice when a current remittance explains the line.
  const achado =
    acharExato(titulos, linha, conta?.id) ??
    comoRepetido(acharExato({ faturas: [], despesas: await repetidos() }, linha, conta?.id), linha.valorCentavos) ??
    acharSemUm(titulos.despesas, linha)
  if (!achado) return entrou ? recusarDiariaDevolvida(mesa) : recusarDiariaPorPagar(mesa)
  const { id } = achado.titulo
  // Permission is judged on the stored record, not on the title built from it. An invoice title is
  // found by its own id, while a Pix id must first be turned into its remittance's id.
  const [colecao, registro] = entrou
    ? (['eventos_faturas', [...abertas, ...pagas].find(um => um.id === id)] as const)
    : (['eventos_remessas', remessas.find(um => um.id === remessaDoPix(id).remessaId)] as const)
  const { ator } = contexto
  // For outgoing money there are no invoices, so this is undefined and the company test is
  // skipped; reach over the remittance still applies.
  const empresaId = titulos.faturas.find(um => um.id === id)?.empresaId
  const mostra =
    veValores(ator) &&
    (!empresaId || alcancaEmpresa(ator, empresaId)) &&
    estaAoAlcance(colecao, ator, { id: registro!.id, dados: { ...registro } })
  // Lack of access changes the wording, not the outcome.
  throw new RecusaDoJaLancado(mostra ? achado.aviso : DE_OUTRO_ACESSO)
}
