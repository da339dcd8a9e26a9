/*
 * Creates, cancels, ends and moves payroll entries on the server, through one function whose input
 * is told apart by acao. Whichever the action, the entries are read, the closed months are loaded
 * into mesFechado, a pure-looking builder returns either corpo or erro, and the write goes out in
 * the same transaction as its trail record. Business refusals come back in recusas next to the ids
 * that were saved, while a failed access check rejects the whole call. Company and person name are
 * taken from the employee's record for the month concerned, not from the request.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Transacao } from '@nuvem/servidor/banco'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import { leitorDaEmpresa } from '@/cadastro/empresas/leitorDaEmpresa'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { opcoesDeLancamento } from '@/convencoes/rubricas/rubricasLancaveis'
import { agoraEmISO } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { alcancaEmpresa } from '@/sessao/permissoes/limites'
import { conferirLimites } from '@/sessao/servidor/limites'
import { conferirDiferencas } from '../../diferencas/servidor/conferirDiferencas'
import { cuidaDaFolha } from '../../direitos'
import { type Montagem, recusado } from '../../montagem'
import { COLECAO_RESCISOES, type Rescisao, rescisaoAcertada, rescisaoPaga } from '../../rescisao/rescisaoConfirmada'
import { lancamentosNoTermo } from '../../rescisao/verbasDoMes'
import { contaComoSalario, ehDaEmpresa, valeNoMes } from '../lancamentosDoMes'
import { chaveDoLancamento } from '../lote/marcarRepetidos'
import { cancelarLancamento, encerrarLancamento, montarLancamento, passarDeEmpresa } from '../montarLancamento'
import { ehNatureza, NATUREZAS_DO_LANCAMENTO } from '../naturezas'
import { recusaDoAfastamento } from '../permissaoDoAfastamento'
import { recusaDaRubrica } from '../rubricaLiberada'
import { type CorpoDoLancamento, type Gravados, LANCAMENTOS_POR_GRAVACAO, type LancamentoDaPrevia } from '../tipos'
import { travaDoMes } from '../travaDoMes'
import { lerFechamentos } from './lerFechamentos'
import { lerLancamentosDoMes } from './lerLancamentosDoMes'

const COLECAO = 'lancamentos_previa'

/**
 * These schemas bound shape and length. Whether a natureza, origem or rubrica is acceptable is
 * decided later, in montar.
 */
const texto = z.string().max(2_000)

const pedido = z.object({
  id: umId,
  competencia: texto,
  funcionarioId: umId,
  natureza: texto,
  valorCentavos: z.number().nullish(),
  quantidadeMinutos: z.number().nullish(),
  verbaZerada: texto.nullish(),
  descricao: texto.nullish(),
  referencia: texto.nullish(),
  origem: texto.optional(),
  recorrencia: z.object({ ate: texto.nullish() }).nullish(),
  semRepetir: z.boolean().optional(),
  rubrica: z
    .object({
      codRubr: texto,
      ideTabRubr: texto,
      nome: texto,
      referencia: texto.optional(),
      quantidade: z.number().optional(),
      fator: z.number().optional(),
    })
    .nullish(),
})

const novos = z.object({ acao: z.literal('lancar'), lancamentos: z.array(pedido).min(1).max(LANCAMENTOS_POR_GRAVACAO) })
const cancelamento = z.object({ acao: z.literal('cancelar'), id: umId, motivo: texto })
const encerramento = z.object({ acao: z.literal('encerrar'), id: umId, motivo: texto, aPartirDe: texto })

const passagem = z.object({ acao: z.literal('passar'), id: umId, mes: texto })

type Pedido = z.output<typeof pedido>

/**
 * Repeated ids are merged before the query, and an id with no document simply gives no row.
 * Callers must therefore match results by id, not by position or count.
 */
const porIds = <T>(t: Transacao, ambiente: string, colecao: string, ids: string[]) =>
  t.buscar<T>(caminhoDaColecao(ambiente, colecao), { filtros: [[CAMPO_ID, 'in', [...new Set(ids)]]] })

/**
 * Returns a lookup by company and month. When no request has a rubrica, or the actor may not read
 * the whole table, the lookup gives an empty list, and recusaDaRubrica then refuses any rubrica
 * tested against it.
 */
async function lerRubricas({ banco, ator }: Contexto, pedidos: readonly Pick<Pedido, 'rubrica'>[]) {
  if (!pedidos.some(({ rubrica }) => rubrica) || !leColecaoInteira('esocial_tabelas', ator)) return () => []
  const dp = await banco.ler<ParametrosDoDp>(`${caminhoDaColecao(ator.orgId, 'config')}/dp`)
  const tabelas = await banco.buscar<RubricaDaEmpresa>(caminhoDaColecao(ator.orgId, 'esocial_tabelas'))
  return (empresaId: string, competencia: string) =>
    opcoesDeLancamento(tabelas, dp?.rubricasLancaveis, empresaId, competencia).opcoes
}

/** A mesma planilha, mandada por dois ao mesmo tempo: na prévia de nenhum dos dois a linha era repetida. */
async function lerIguais(t: Transacao, ambiente: string, pedidos: readonly Pedido[]) {
  // Ids of this same batch are left out of the comparison, so a batch sent again is not refused
  // because of its own rows. Rows inside one batch are not compared with each other either, since
  // the map is filled before anything is written.
  const deste = new Set(pedidos.map(({ id }) => id))
  const gravados = new Map<string, LancamentoDaPrevia[]>()
  // Just the months of requests with semRepetir are read, once each; without any such request the
  // map stays empty.
  for (const mes of new Set(pedidos.flatMap(({ semRepetir, competencia }) => (semRepetir ? competencia : []))))
    for (const gravado of await lerLancamentosDoMes(t, ambiente, mes)) {
      const chave = `${mes}|${chaveDoLancamento(gravado)}`
      if (valeNoMes(gravado, mes) && !deste.has(gravado.id))
        gravados.set(chave, [...(gravados.get(chave) ?? []), gravado])
    }
  // Gives the refusal text, or a falsy value when nothing matches. The company is compared here
  // because it is not looked at when the map is filled.
  return (corpo: CorpoDoLancamento) =>
    gravados
      .get(`${corpo.competencia}|${chaveDoLancamento(corpo)}`)
      ?.some(gravado => ehDaEmpresa(gravado, corpo.empresaId)) &&
    `Um lançamento igual de ${corpo.funcionarioNome} acabou de entrar nesta folha.`
}

async function lerEmpresas({ banco, ator }: Contexto) {
  const leitor = leitorDaEmpresa(await banco.buscar<Empresa>(caminhoDaColecao(ator.orgId, 'empresas')))
  // The company is the one the person had in that month, which differs from the current one after
  // a transfer.
  return (ficha: Funcionario, mes: string) => leitor({ empresaId: empresaNoMes(ficha, mes) })
}

async function lancar(pedidos: readonly Pedido[], contexto: Contexto): Promise<Gravados> {
  const { banco, ator } = contexto
  const pessoaIds = pedidos.map(({ funcionarioId }) => funcionarioId)
  // Access to the people is checked once for the whole batch. The company each had in the month of
  // the request is checked one by one in montar, because a transfer can make it a different one.
  await conferirLimites(contexto, { pessoa: pessoaIds })
  const rubricasDe = await lerRubricas(contexto, pedidos)
  const empresaDe = await lerEmpresas(contexto)
  const podeAfastamento = atorPode(ator, 'folhaRefazerAfastamento')

  return banco.transacao(async t => {
    const jaGravados = await porIds(
      t,
      ator.orgId,
      COLECAO,
      pedidos.map(({ id }) => id),
    )
    const pessoas = await porIds<Funcionario>(t, ator.orgId, 'funcionarios', pessoaIds)
    const meses = [...new Set(pedidos.map(({ competencia }) => competencia))]
    // Crosses each month with each person, so it may hold pairs nobody asked for, and repeats: 2
    // months and 3 people give 6 entries. What matters is that no requested pair is left out, or
    // its closing would not be loaded.
    const empresas = meses.flatMap(mes => pessoas.map(ficha => empresaDe(ficha, mes)))
    const mesFechado = travaDoMes(await lerFechamentos(t, ator.orgId, meses, empresas))
    // Starts with the ids already stored and gains each one created below. A known id is reported
    // as saved without comparing contents, which makes resending harmless: a second request for
    // the same id with another value leaves the first value in place.
    const conhecidos = new Set(jaGravados.map(({ id }) => id))
    const fichas = mapaPorId(pessoas)
    const agora = agoraEmISO()
    const iguais = await lerIguais(t, ator.orgId, pedidos)
    const recusaDaDiferenca = await conferirDiferencas(banco, t, ator.orgId, pedidos)

    function montar(pedido: Pedido): Montagem<CorpoDoLancamento> {
      const { natureza, competencia, rubrica } = pedido
      const ficha = fichas.get(pedido.funcionarioId)
      if (!ficha) return recusado('Escolha a pessoa.')
      // A empresa é a da ficha naquele mês: com outra, o lançamento passaria pela trava do mês fechado, ou ninguém o pagaria.
      const daFicha = { empresaId: empresaDe(ficha, competencia), funcionarioNome: ficha.nome }
      if (daFicha.empresaId && !alcancaEmpresa(ator, daFicha.empresaId))
        return recusado('Neste mês a pessoa era de uma empresa que o seu acesso não alcança.')
      // The leave check goes first, and a request without a rubrica skips the second check. The
      // options are those of the person's company in that month, not of the current one.
      const recusa =
        recusaDoAfastamento(natureza, podeAfastamento) ??
        (rubrica && recusaDaRubrica(natureza, rubrica, rubricasDe(daFicha.empresaId, competencia)))
      if (recusa) return recusado(recusa)
      // Só a diferença de um mês pago dispensa o motivo.
      const origem = ehNatureza(natureza) && NATUREZAS_DO_LANCAMENTO[natureza].pedeOrigem ? pedido.origem : 'avulso'
      // daFicha is spread after pedido, so the company and name from the record prevail, and the
      // origem worked out above replaces the requested one.
      const montagem = montarLancamento({ ...pedido, ...daFicha, origem }, ator, agora, mesFechado)
      // When montarLancamento refuses, corpo is missing, both checks are skipped and its own erro
      // is returned. The duplicate check runs just for requests with semRepetir; the difference
      // check runs for any corpo.
      const naoConfere =
        montagem.corpo && ((pedido.semRepetir && iguais(montagem.corpo)) || recusaDaDiferenca(montagem.corpo))
      return naoConfere ? recusado(naoConfere) : montagem
    }

    // Created inside the transaction callback, like conhecidos, so that running the callback again
    // would start from empty lists.
    const gravados: Gravados = { ids: [], recusas: [] }
    for (const pedido of pedidos) {
      const { id } = pedido
      if (!conhecidos.has(id)) {
        const { corpo, erro } = montar(pedido)
        if (!corpo) {
          // A refusal does not stop the batch: with three new requests and the second refused, ids
          // gets two entries and recusas one.
          gravados.recusas.push({ id, erro })
          continue
        }
        t.criar(`${caminhoDaColecao(ator.orgId, COLECAO)}/${id}`, corpo)
        anotarNaTrilha(t, ator, { acao: 'criacao', colecao: COLECAO, docId: id, antes: null, depois: corpo })
        conhecidos.add(id)
      }
      gravados.ids.push(id)
    }
    return gravados
  })
}

const PAGO_NO_ACERTO = 'O acerto da saída já se pagou com este lançamento: o que foi pago fica.'

const CONTADO_NO_ACERTO = 'O acerto da saída já se fez com esta diferença: o que nele se contou fica.'

/** O que se lançou à mão num acerto sem nada a pagar ainda se corrige, e o termo refaz-se. O que só acaba depois da saída não o muda. */
async function recusaDoAcerto(t: Transacao, ambiente: string, lancamento: LancamentoDaPrevia, aPartirDe = '') {
  const { id, funcionarioId, origem } = lancamento
  const rescisoes = await t.buscar<Rescisao>(caminhoDaColecao(ambiente, COLECAO_RESCISOES), {
    filtros: [['funcionarioId', '==', funcionarioId]],
  })
  // O que conta como salário está no saldo dele.
  const noSaldo = ({ dtDeslig }: Rescisao) =>
    contaComoSalario(lancamento) && valeNoMes(lancamento, dtDeslig.slice(0, 7))
  // Months are compared as YYYY-MM text. A cancellation leaves aPartirDe empty, which sorts before
  // any month, so each settled exit is considered. For an exit on 2025-09-10, ending from 2025-09
  // still touches it, while ending from 2025-10 does not.
  const termo = rescisoes
    .filter(um => rescisaoAcertada(um) && aPartirDe <= um.dtDeslig.slice(0, 7))
    .find(um => noSaldo(um) || lancamentosNoTermo(um).includes(id))
  if (!termo) return null
  if (rescisaoPaga(termo)) return PAGO_NO_ACERTO
  // Reached when the settlement is not paid: a difference already counted in it stays, whereas a
  // hand-made entry gives null and may still be undone.
  return origem === 'diferenca' ? CONTADO_NO_ACERTO : null
}

function desfazer(pedido: z.output<typeof cancelamento | typeof encerramento>, contexto: Contexto): Promise<Gravados> {
  const { banco, ator } = contexto
  const { id, motivo } = pedido
  const caminho = `${caminhoDaColecao(ator.orgId, COLECAO)}/${id}`
  return banco.transacao(async t => {
    const antes = await t.ler<LancamentoDaPrevia>(caminho)
    // The entry has to be read first, because its company decides which limit applies; without a
    // company, the person is checked instead.
    await conferirLimites(contexto, antes?.empresaId ? { empresa: antes.empresaId } : { pessoa: antes?.funcionarioId })
    const aPartirDe = pedido.acao === 'encerrar' ? pedido.aPartirDe : undefined
    const noAcerto = antes && (await recusaDoAcerto(t, ator.orgId, antes, aPartirDe))
    if (noAcerto) return { ids: [], recusas: [{ id, erro: noAcerto }] }
    // The month whose closing matters is the first one being withdrawn: aPartirDe when ending, the
    // entry's own month when cancelling. That is how an entry paid in a closed January can still
    // be ended from February.
    const mes = aPartirDe ?? antes?.competencia ?? ''
    const mesFechado = travaDoMes(await lerFechamentos(t, ator.orgId, [mes], [antes?.empresaId]))
    const retirada = { motivo, nome: ator.nome, em: agoraEmISO() }
    const { corpo, erro } =
      pedido.acao === 'encerrar'
        ? encerrarLancamento(antes, mes, retirada, mesFechado)
        : cancelarLancamento(antes, retirada, mesFechado)
    if (!corpo) return { ids: [], recusas: [{ id, erro }] }
    t.atualizar(caminho, corpo)
    // corpo holds just the changed fields, so it is laid over antes to give the trail the full
    // later state.
    anotarNaTrilha(t, ator, { acao: 'alteracao', colecao: COLECAO, docId: id, antes, depois: { ...antes, ...corpo } })
    return { ids: [id], recusas: [] }
  })
}

/** O que ficou na empresa de que a pessoa saiu passa para a de agora. O que repete continua a ser da antiga até ao mês anterior. */
async function passar({ id, mes }: z.output<typeof passagem>, contexto: Contexto): Promise<Gravados> {
  const { banco, ator } = contexto
  const colecao = caminhoDaColecao(ator.orgId, COLECAO)
  const empresaDe = await lerEmpresas(contexto)
  return banco.transacao(async t => {
    const antes = await t.ler<LancamentoDaPrevia>(`${colecao}/${id}`)
    // With no entry there is no person to look up, and both absences end in the same refusal.
    const [ficha] = antes ? await porIds<Funcionario>(t, ator.orgId, 'funcionarios', [antes.funcionarioId]) : []
    if (!antes || !ficha) return { ids: [], recusas: [{ id, erro: 'Este lançamento não existe mais.' }] }
    const empresaId = empresaDe(ficha, mes)
    // Moving changes what two companies pay, so the actor is checked against both and against the
    // person. The closings of both are loaded next for the same reason.
    await conferirLimites(contexto, { empresa: [antes.empresaId, empresaId], pessoa: ficha.id })
    const mesFechado = travaDoMes(await lerFechamentos(t, ator.orgId, [mes], [antes.empresaId, empresaId]))
    // The rubrica options are those of the company receiving the entry, in the month of the move.
    const rubricas = antes.rubrica ? (await lerRubricas(contexto, [antes]))(empresaId, mes) : []
    const { corpo, erro } = passarDeEmpresa(antes, { mes, empresaId, rubricas, mesFechado }, ator, agoraEmISO())
    if (!corpo) return { ids: [], recusas: [{ id, erro }] }
    const { mudado, novo } = corpo
    t.atualizar(`${colecao}/${id}`, mudado)
    anotarNaTrilha(t, ator, { acao: 'alteracao', colecao: COLECAO, docId: id, antes, depois: { ...antes, ...mudado } })
    // Without novo the entry itself was moved. With it, the old entry was changed and a second one
    // carries on in the other company.
    if (!novo) return { ids: [id], recusas: [] }
    const outroId = `${id}_${mes}`
    t.criar(`${colecao}/${outroId}`, novo)
    anotarNaTrilha(t, ator, { acao: 'criacao', colecao: COLECAO, docId: outroId, antes: null, depois: novo })
    return { ids: [id, outroId], recusas: [] }
  })
}

export default funcao({
  entrada: z.discriminatedUnion('acao', [novos, cancelamento, encerramento, passagem]),
  quem: cuidaDaFolha,
  executar(entrada, contexto) {
    // Cancelling and ending share desfazer, which tells them apart by acao.
    if (entrada.acao === 'lancar') return lancar(entrada.lancamentos, contexto)
    return entrada.acao === 'passar' ? passar(entrada, contexto) : desfazer(entrada, contexto)
  },
})
