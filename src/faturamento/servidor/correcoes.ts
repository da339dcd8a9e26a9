/*
 * Corrects an invoice that already exists: changes its fields, ties it to a contract, or switches
 * whether it charges the contract's month or something extra. The three operations share one
 * shape: refusals are thrown first, the resulting invoice is built in memory, and a single
 * gravarFatura comes last, so a refusal leaves the invoice unwritten. The month lock is checked
 * before contract data is read. An invoice that is no longer just forecast also gains a history
 * entry with author, reason and changes.
 */
import { iguais } from '@nuvem/comum/consulta'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { agoraEmISO } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { faturaCancelada, faturaPrevista } from '@/data/empresa/faturas'
import type { Mudanca } from '@/data/lancamentos/trilhas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { type CategoriaFinanceira, planoDeContasEfetivo } from '@/financeiro/plano/planoDeContas'
import { abatimentoPedeAprovacao } from '../aprovar/abatimentoPedeAprovacao'
import { recusaDoMotivo } from '../aprovar/alcadaDoFaturamento'
import { recusaPelasNotas } from '../aprovar/recusaDoCancelamento'
import { recusaDeOutroCliente } from '../contratos/contratoNoMes'
import {
  type OQueCobra,
  oQueCobra,
  podeMudarOQueCobra,
  ROTULOS_DO_QUE_COBRA,
  respostaDoQueCobra,
  valorACobrarNoMes,
} from '../contratos/mesCobrado'
import { comOClienteDoMes } from '../contratos/previstaComoOContrato'
import { corpoDaAvulsa } from '../emitir/servidor/entrada'
import {
  type DadosDoContrato,
  exigirAlcance,
  exigirPostoDoCliente,
  lerOContrato,
  type MesaDaEmissao,
} from '../emitir/servidor/mesa'
import { comAsRetencoesDeHoje, recusarSegundaDoMes, retencoesDeHoje } from '../emitir/servidor/prepararEmissao'
import {
  type CampoDaFatura,
  type CamposDaFatura,
  camposAlterados,
  mexeNoMesDaFatura,
  ROTULOS_DOS_CAMPOS,
  recusaDaCorrecao,
  textoDoCampoAlterado,
} from '../fatura/correcaoDaFatura'
import { brutoDaFatura, liquidoDaFatura, recebimentosDaFatura } from '../fatura/dinheiroDaFatura'
import { comoLista } from '../fatura/leitura'
import { podeMexerNoFaturamento } from '../fechamento/travaFaturamento'
import { conferirLigacaoAoContrato } from '../receber/ligarAoContrato'
import { retencoesDosItens } from '../retencoes/contas'
import { postosDaFatura } from '../retencoes/lei/localDaPrestacao'
import type { Fatura, ItemDeRetencao, NotaFiscalServico } from '../tipos'
import { comARetencaoDoVencimento } from './comARetencaoDoVencimento'
import { type FaturaNaMesa, gravarFatura } from './faturaNaMesa'

/**
 * Joins the invoice being corrected and its locks with the context used for issuing, so one object
 * serves both gravarFatura and lerOContrato.
 */
type Mesa = FaturaNaMesa & MesaDaEmissao

/**
 * Fields whose value is the id of a document in the named collection. categoriaId is absent
 * because categories live inside config/dp, and lerCadastro handles it apart.
 */
const CADASTROS: Partial<Record<CampoDaFatura, string>> = {
  clienteId: 'clientes',
  empresaId: 'empresas',
  postoId: 'postos',
  centroCustoId: 'centros_custo',
}

/**
 * The invoice is a separate argument, not taken from the mesa, so that editarFatura can test both
 * the stored one and the one just typed.
 */
const exigirMesAberto = ({ travas }: Mesa, fatura: Fatura) =>
  recusarSe(podeMexerNoFaturamento({ ...travas, acao: 'editar', fatura }).motivo)

/**
 * Returns an empty object for a forecast invoice, so spreading it adds no history. Otherwise it
 * returns the whole list, old entries first, because the field is replaced and not appended to.
 */
const comACorrecao = ({ ator, fatura }: Mesa, motivo: string, mudancas: Mudanca[]): Partial<Fatura> =>
  faturaPrevista(fatura)
    ? {}
    : { correcoes: [...comoLista(fatura.correcoes), { em: agoraEmISO(), por: ator.nome, motivo, mudancas }] }

/**
 * An empty id, or a field that refers to no record, gives null without reading anything. An id
 * that is no longer found also comes back empty, and descreverMudanca tells the cases apart.
 */
async function lerCadastro({ t, raiz }: Mesa, campo: CampoDaFatura, id: unknown) {
  if (id && CADASTROS[campo]) return t.ler<{ nome?: string }>(`${raiz}/${CADASTROS[campo]}/${id}`)
  if (!id || campo !== 'categoriaId') return null
  const dp = await t.ler<{ categoriasFinanceiras?: CategoriaFinanceira[] }>(`${raiz}/config/dp`)
  return planoDeContasEfetivo(dp?.categoriasFinanceiras).find(categoria => categoria.id === id)
}

async function descreverMudanca(mesa: Mesa, depois: Fatura, campo: CampoDaFatura): Promise<Mudanca> {
  const { fatura } = mesa
  const antigo = await lerCadastro(mesa, campo, fatura[campo])
  const novo = await lerCadastro(mesa, campo, depois[campo])
  // Only the new value must exist. Clearing a field passes, and so does replacing a record that
  // has since been deleted, whose name is then simply not available for the history.
  if ((campo in CADASTROS || campo === 'categoriaId') && depois[campo] && !novo)
    throw recusa(`${ROTULOS_DOS_CAMPOS[campo]}: o cadastro escolhido não existe mais.`)
  return {
    campo: ROTULOS_DOS_CAMPOS[campo],
    de: textoDoCampoAlterado(campo, fatura[campo], antigo?.nome),
    para: textoDoCampoAlterado(campo, depois[campo], novo?.nome),
  }
}

function comOsCampos(fatura: Fatura, campos: CamposDaFatura, alterados: readonly CampoDaFatura[]): Fatura {
  // Only altered fields go through the schema, so an old value that today's rules would reject
  // does not block a correction elsewhere in the invoice. The first problem found becomes the
  // refusal.
  const lidos = alterados.map(campo => {
    const { data, error } = corpoDaAvulsa.shape[campo].safeParse(campos[campo])
    if (error) throw recusa(error.issues[0]!.message)
    return [campo, data]
  })
  // Later spreads win, so what was derived from the old value or due date is cleared after the
  // typed data goes in. The issued value is kept from the first correction on: an invoice issued
  // at 100000 and corrected to 90000, then to 80000, still holds 100000 in valorEmitidoCentavos.
  return {
    ...fatura,
    ...Object.fromEntries(lidos),
    ...(alterados.includes('dataVencimento') && { vencimentoPor: undefined }),
    ...(alterados.includes('valorCentavos') && { proRata: undefined, retencoes: undefined }),
    ...(alterados.includes('valorCentavos') &&
      !faturaPrevista(fatura) && { valorEmitidoCentavos: fatura.valorEmitidoCentavos ?? fatura.valorCentavos }),
  }
}

/** Outra cidade pode ter outro ISS. O que o contrato mudou desde que a fatura saiu não entra por esta porta. */
function comOIssDoPosto(antes: Fatura, depois: Fatura, dados: DadosDoContrato): Fatura {
  if (recebimentosDaFatura(antes).length) return depois
  // Both calculations use the same contract data and differ only in the post, so whatever differs
  // between them comes from the place and not from later changes to the contract.
  const la = retencoesDeHoje({ ...depois, postoId: antes.postoId }, dados).gravadas
  const { gravadas: aqui, bloqueio } = retencoesDeHoje(depois, dados)
  if (iguais(la, aqui)) return depois
  recusarSe(bloqueio)
  const [deAntes, deAgora] = [depois.retencoes, aqui].map(retencoes => comoLista(retencoes?.itens))
  const valor = (retencoes: typeof la, id: string) => retencoes?.itens.find(um => um.id === id)?.valorCentavos
  // Sem a alíquota da cidade de antes, só o ISS se sabe que é outro.
  const muda = ({ id }: ItemDeRetencao) => (la ? valor(la, id) !== valor(aqui, id) : id === 'iss')
  // Items of both lists are tested, so a retention that exists in only one of the two cities
  // counts as a change too.
  if (![...deAntes!, ...deAgora!].some(muda)) return depois
  recusarSe(recusaDaCorrecao(antes, ['deducoesInss']))
  // Stored items stay unless the place changes them. With ISS 5000 and INSS 11000 stored, 5000 and
  // 12000 calculated for the old post, and 2000 and 12000 for the new one, the result is INSS
  // 11000 and ISS 2000: the INSS difference exists in both calculations, so it is left out.
  const itens = [...deAntes!.filter(item => !muda(item)), ...deAgora!.filter(muda)]
  return { ...depois, retencoes: { ...depois.retencoes, ...retencoesDosItens(brutoDaFatura(depois), itens) } }
}

/** O bruto se lê das retenções: mudado o valor, elas se refazem, pela lei do dia em que a fatura saiu. */
async function peloContrato(mesa: Mesa, fatura: Fatura, alterados: readonly CampoDaFatura[]): Promise<Fatura> {
  const muda = (...campos: CampoDaFatura[]) => campos.some(campo => alterados.includes(campo))
  // A full recalculation is needed when the value or the INSS deductions change; for a forecast
  // invoice, a new due date or post also calls for it. In other cases the retentions already
  // stored are adjusted, not rebuilt.
  const refaz = muda('valorCentavos', 'deducoesInss') || (faturaPrevista(fatura) && muda('dataVencimento', 'postoId'))
  const aVencer = muda('dataVencimento') && !refaz ? await comARetencaoDoVencimento(mesa, fatura) : fatura
  if (!fatura.contratoId || !(refaz || muda('competencia', 'postoId'))) return aVencer
  // The issue date takes the place of today, which makes the contract reading follow that day. An
  // invoice without an issue date falls back to the current day.
  const dados = await lerOContrato({ ...mesa, hoje: fatura.dataEmissao || mesa.hoje }, fatura.contratoId, fatura)
  if (muda('competencia')) {
    if (!fatura.competencia) throw recusa('Informe a competência.')
    // The invoice itself is left out of the search, otherwise it could count as the second one of
    // its own month.
    recusarSegundaDoMes(fatura, dados, ({ id }) => id !== fatura.id)
    const { clienteId } = dados.contrato
    if (clienteId && comOClienteDoMes(fatura, dados.contrato).clienteId !== clienteId)
      throw recusa(
        `Em ${mesBr(fatura.competencia)} o contrato é de outro cliente — cancele esta fatura, e emita a do mês pelo contrato.`,
      )
  }
  if (refaz) return comAsRetencoesDeHoje(fatura, dados)
  const doMes = muda('competencia') ? comOClienteDoMes(aVencer, dados.contrato) : aVencer
  return muda('postoId') ? comOIssDoPosto(mesa.fatura, doMes, dados) : doMes
}

/** A nota fiscal saiu em nome de quem a fatura dizia, e nela isso já não muda. */
async function exigirSemNota({ t, raiz, fatura }: Mesa) {
  const notas = await t.buscar<NotaFiscalServico>(`${raiz}/notas_fiscais`, { filtros: [['faturaId', '==', fatura.id]] })
  recusarSe(recusaPelasNotas(notas))
  if (fatura.numeroNotaFiscal)
    throw recusa(
      `A nota nº ${fatura.numeroNotaFiscal}, emitida fora do sistema, saiu em nome do cliente desta fatura — apague-a em "Nota emitida fora do sistema" antes.`,
    )
}

export async function editarFatura(mesa: Mesa, campos: CamposDaFatura, motivo: string): Promise<string> {
  const { ator, fatura } = mesa
  const alterados = camposAlterados(fatura, campos)
  const mexeNoMes = alterados.some(campo => mexeNoMesDaFatura(fatura, campo))
  if (mexeNoMes) exigirMesAberto(mesa, fatura)
  // Runs before the early return below, so a refusal that does not depend on the altered fields
  // appears even when nothing changed.
  recusarSe(recusaDaCorrecao(fatura, alterados))
  if (!alterados.length) return 'Nada mudou na fatura.'
  if (alterados.includes('clienteId')) await exigirSemNota(mesa)
  if (!faturaPrevista(fatura)) recusarSe(recusaDoMotivo(motivo))
  const digitada = comOsCampos(fatura, campos, alterados)
  // The correction may move the invoice to another month, so the destination has to be open as
  // well as the origin.
  if (mexeNoMes) exigirMesAberto(mesa, digitada)
  exigirAlcance(ator, digitada)
  if (alterados.some(campo => campo === 'postoId' || campo === 'clienteId')) await exigirPostoDoCliente(mesa, digitada)
  // Only a reduction of an invoice already issued is measured against the approval limit; raising
  // the value, or changing a forecast, skips it.
  const baixou = !faturaPrevista(fatura) && digitada.valorCentavos < fatura.valorCentavos
  if (baixou && abatimentoPedeAprovacao(digitada, 0, mesa.travas.cfgFat?.alcada))
    throw recusa('Esta redução passa da alçada do faturamento — peça uma nota de crédito, que outra pessoa aprova.')
  const depois = await peloContrato(mesa, digitada, alterados)
  const liquido = liquidoDaFatura(depois)
  // Refuses only the step from a positive net to exactly zero. An invoice whose net was already
  // zero can still have its other fields corrected.
  if (liquido === 0 && liquidoDaFatura(fatura) > 0)
    throw recusa('Com este valor, o desconto e as notas de crédito já dados cobrem a fatura inteira — cancele-a.')
  const mudancas: Mudanca[] = []
  // Descriptions come from the final invoice, after the contract rules, and a chosen record that
  // no longer exists throws here, still before the write.
  for (const campo of alterados) mudancas.push(await descreverMudanca(mesa, depois, campo))
  const { id: _, ...patch } = depois
  gravarFatura(mesa, { ...patch, ...comACorrecao(mesa, motivo, mudancas) })
  if (faturaPrevista(fatura)) return 'Fatura prevista atualizada.'
  const outroIss =
    depois.valorCentavos === fatura.valorCentavos &&
    alterados.includes('postoId') &&
    liquido !== liquidoDaFatura(fatura)
  const oQueSePaga = outroIss ? ` Com o ISS da cidade do posto, o líquido passa a ${formatarCentavos(liquido)}.` : ''
  return `Fatura corrigida — a mudança ficou no histórico.${oQueSePaga}`
}

export async function ligarAoContrato(
  mesa: Mesa,
  contratoId: string,
  motivo: string,
  cobra?: OQueCobra,
): Promise<string> {
  const { fatura, hoje, contexto } = mesa
  exigirMesAberto(mesa, fatura)
  // The contract is read as if the answer had already been given: the invoice counts as additional
  // only when it charges something extra.
  const dados = await lerOContrato(mesa, contratoId, { ...fatura, adicional: cobra === 'a-mais' })
  const { contrato, faturas, postos, empresa, cliente } = dados
  // The posts are worked out with the contract's id and client in place of the invoice's own,
  // since the link is not yet stored.
  const lei = {
    ...contexto,
    competencia: fatura.competencia ?? '',
    empresa,
    cliente,
    ...postosDaFatura({ ...fatura, contratoId, clienteId: contrato.clienteId }, postos, contrato),
  }
  const valorDoMesCentavos = valorACobrarNoMes(contrato, fatura.competencia ?? '', dados.medicoes)
  const ligacao = conferirLigacaoAoContrato(
    { fatura, contrato, faturasDoMes: faturas, motivo, hoje, lei, valorDoMesCentavos, cobra },
    contexto.fonte,
  )
  if (ligacao.recusa !== null) throw recusa(ligacao.recusa)
  // Fields to erase are spread after the patch, so one present in both ends up undefined.
  gravarFatura(mesa, {
    ...ligacao.patch,
    ...Object.fromEntries(ligacao.apagar.map(campo => [campo, undefined])),
    ...comACorrecao(mesa, motivo, [{ campo: 'Contrato', de: '', para: contrato.numero || contrato.id }]),
  })
  return ligacao.avisos.join(' ')
}

/** Quem se enganou ao dizê-lo deixaria o mês por cobrar, ou cobrado duas vezes. */
export async function mudarOQueCobra(mesa: Mesa, cobra: OQueCobra, motivo: string): Promise<string> {
  const { fatura } = mesa
  exigirMesAberto(mesa, fatura)
  if (faturaCancelada(fatura)) throw recusa('Esta fatura está cancelada — não se corrige mais.')
  if (!podeMudarOQueCobra(fatura)) throw recusa('O que esta fatura cobra já se sabe — não há o que mudar.')
  if (!faturaPrevista(fatura)) recusarSe(recusaDoMotivo(motivo))
  // Both marks are cleared before the new answer is spread, so the earlier answer cannot survive
  // beside it.
  const depois = { ...fatura, adicional: undefined, cobraOMes: undefined, ...respostaDoQueCobra(cobra) }
  const dados = await lerOContrato(mesa, fatura.contratoId!, depois)
  // A different client matters only when the invoice becomes the month's own; an extra charge
  // skips this check.
  if (cobra === 'o-mes') recusarSe(recusaDeOutroCliente(dados.contrato, depois))
  recusarSegundaDoMes(depois, dados, ({ id }) => id !== fatura.id)
  const mudanca = { de: ROTULOS_DO_QUE_COBRA[oQueCobra(fatura)], para: ROTULOS_DO_QUE_COBRA[cobra] }
  gravarFatura(mesa, { ...depois, ...comACorrecao(mesa, motivo, [{ campo: 'No mês do contrato', ...mudanca }]) })
  return cobra === 'a-mais'
    ? 'A fatura passou a cobrança a mais: o mês do contrato volta ao "A faturar", se não tem outra.'
    : 'A fatura passou a ser a do mês do contrato.'
}
