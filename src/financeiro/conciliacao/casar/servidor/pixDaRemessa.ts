/*
 * Lets a bank line settle or undo the Pix of an event remittance as if each were an ordinary
 * expense. `lerPixDaRemessa` opens the remittance once per transaction, finds the title asked for
 * and returns it with a `gravar` that pays it, reverts it or only changes its stamp. The opened
 * remittance and its presences stay in memory and are updated with each write. That shared state
 * is what lets a second Pix of the same line build on the first instead of overwriting it.
 */
import type { Transacao } from '@nuvem/servidor/banco'
import type { Empresa } from '@/cadastro/tipos'
import { diaBr } from '@/data/calendario/textos'
import type { CarimboDaConciliacao } from '@/data/lancamentos/conciliacao'
import type { Despesa } from '@/data/lancamentos/despesa'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { repararPix } from '@/eventos/remessas/conciliar'
import {
  aoSairDaRemessa,
  contagemDaRemessa,
  diariasDe,
  pixDaRemessa,
  statusDosPix,
} from '@/eventos/remessas/estadoDasDiarias'
import {
  caminhoDaRemessa,
  conferirQuemPaga,
  gravarAlteracoes,
  lerMesa,
  type MesaDasRemessas,
} from '@/eventos/remessas/servidor/remessaNaMesa'
import type { PresencaDeEvento, RemessaDeEvento } from '@/eventos/tiposDaNoite'
import { veValores } from '@/sessao/permissoes/direitos'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { etiquetasDoArquivo, idDoPix, pixDasRemessas, remessaDoPix } from '../pixDasRemessas'
import { RecusaDaConciliacao, recusarSe } from '../recusa'
import { type TituloNaMesa, umaDespesa } from '../titulo'
import type { LinhaNaMesa } from './executarNaLinha'
import type { MesaDaConciliacao } from './mesa'

/** Uma linha pode mexer em vários Pix da mesma remessa: cada um parte do que o anterior deixou. */
interface RemessaAberta extends MesaDasRemessas {
  remessa: RemessaDeEvento
  presencas: Map<string, PresencaDeEvento>
}

/**
 * Keyed by the transaction object, so two transactions never share an opened remittance and the
 * entry can go when the transaction does.
 */
const abertas = new WeakMap<Transacao, Map<string, Promise<RemessaAberta | null>>>()

async function abrir({ t, contexto }: MesaDaConciliacao, id: string): Promise<RemessaAberta | null> {
  const { ator } = contexto
  const remessa = await t.ler<RemessaDeEvento>(caminhoDaRemessa(ator.orgId, id))
  // A remittance out of the person's reach gives the same null as a missing one, so the answer
  // does not reveal that it exists.
  if (!remessa || !estaAoAlcance('eventos_remessas', ator, { id, dados: { ...remessa } })) return null
  await conferirQuemPaga(t, contexto, remessa.cnpjPagador)
  const mesa = await lerMesa(t, ator.orgId, [remessa])
  return { ...mesa, remessa, presencas: new Map(mesa.presencas) }
}

function abrirUmaVez(mesa: MesaDaConciliacao, id: string) {
  const daTransacao = abertas.get(mesa.t) ?? new Map<string, Promise<RemessaAberta | null>>()
  abertas.set(mesa.t, daTransacao)
  // The promise is stored, not its result. Titles are read in parallel, and two Pix of one
  // remittance asking at the same time must receive the same object, or the second write would
  // start from old data.
  if (!daTransacao.has(id)) daTransacao.set(id, abrir(mesa, id))
  return daTransacao.get(id)!
}

/**
 * Drops only undefined fields, and only at the top level; null, zero and false stay.
 */
const semVazios = (dados: object) =>
  Object.fromEntries(Object.entries(dados).filter(([, valor]) => valor !== undefined))

function pagar(
  { t, contexto: { ator }, ato: { em: agora }, avisos }: LinhaNaMesa,
  aberta: RemessaAberta,
  etiquetas: readonly string[],
  em: string,
) {
  // The map from the opening may hold an older remittance, so the current one is put over it
  // before the repair is worked out.
  const feito = repararPix({
    ...aberta,
    acao: 'marcar_paga',
    peloExtrato: true,
    remessas: new Map(aberta.remessas).set(aberta.remessa.id, aberta.remessa),
    etiquetas,
    motivo: `linha do banco de ${diaBr(em)}`,
    agora,
    quem: { id: ator.uid, nome: ator.nome },
  })
  const [recusada] = feito.recusas
  // Thrown before anything of this payment is written, and only the first refusal reaches the
  // person.
  if (recusada) throw new RecusaDaConciliacao(recusada.texto)
  avisos.push(...feito.alertas)
  gravarAlteracoes(t, ator, feito, agora)
  // Repeats in memory what was just written, history included, for the next Pix of this remittance
  // and for an undo in the same transaction.
  for (const { presenca, dados, historico } of feito.presencas)
    aberta.presencas.set(presenca.id, {
      ...presenca,
      ...dados,
      pagamentoHistorico: [...(presenca.pagamentoHistorico ?? []), historico!],
    })
  const { conciliacao, status } = feito.remessas[0]!
  // Verdicts are merged by label, so those of other Pix remain. A first payment date is kept if
  // there was one.
  aberta.remessa = {
    ...aberta.remessa,
    status,
    conciliacao: { ...aberta.remessa.conciliacao, ...conciliacao },
    conciliadoEm: agora,
    ...(status === 'paga' && { pagaEm: aberta.remessa.pagaEm ?? agora }),
  }
}

/**
 * As diárias voltam a esperar o banco, e nunca à fila de pagar: o Pix pode ter saído por outra linha. Só as de uma remessa
 * cancelada já lá estavam, e as que se pagaram sem arquivo não têm o que esperar.
 */
function voltarAoBanco(
  { t, contexto: { ator }, ato: { em } }: MesaDaConciliacao,
  aberta: RemessaAberta,
  etiquetas: readonly string[],
  motivo: string,
) {
  const { remessa, presencas } = aberta
  const conciliacao = { ...remessa.conciliacao }
  for (const etiqueta of etiquetas) {
    // A Pix the bank itself reported as paid, or whose stamp has `baixaEm`, is not the line's to
    // undo.
    if (conciliacao[etiqueta]?.situacao === 'pago' || remessa.noExtrato?.[etiqueta]?.baixaEm) continue
    const naFila = remessa.status === 'cancelada' || remessa.semArquivo
    const { reparo: _, ...veredicto } = conciliacao[etiqueta] ?? { situacao: null }
    // Sem o que a linha escreveu, só fica o que o banco tenha dito.
    if ('em' in veredicto && veredicto.situacao) conciliacao[etiqueta] = veredicto
    else delete conciliacao[etiqueta]
    for (const presenca of diariasDe(pixDaRemessa(remessa).get(etiqueta) ?? [], presencas)) {
      // Leaves alone a presence that is no longer paid or that now belongs to another remittance.
      if (presenca.pagamento !== 'pago' || presenca.remessaId !== remessa.id) continue
      const passo = {
        em,
        acao: remessa.semArquivo ? 'devolvida' : 'desfeita',
        porNome: ator.nome,
        porId: ator.uid,
        motivo,
      } as const
      // The payment fields are set to undefined so that `semVazios` removes them.
      // `aoSairDaRemessa` is spread after them so it can override the waiting state.
      const { id, ...depois } = semVazios({
        ...presenca,
        pagamento: 'em_remessa',
        pagoEm: undefined,
        pagamentoOrigem: undefined,
        pagamentoConfirmadoPeloBanco: undefined,
        pagamentoRetornoMotivo: undefined,
        ...(naFila && aoSairDaRemessa(presenca, em)),
        pagamentoHistorico: [
          ...(presenca.pagamentoHistorico ?? []),
          { ...passo, remessaId: remessa.id, nsa: remessa.nsa, etiqueta },
        ],
      }) as unknown as PresencaDeEvento
      t.gravar(`orgs/${ator.orgId}/eventos_presencas/${id}`, depois)
      anotarNaTrilha(t, ator, {
        acao: 'alteracao',
        colecao: 'eventos_presencas',
        docId: id,
        antes: { ...presenca },
        depois,
      })
      // The status below is counted from this map, so it has to be updated first.
      presencas.set(id, { id, ...depois })
    }
  }
  const semEles = { ...remessa, conciliacao }
  // A cancelled remittance stays cancelled; otherwise the status comes from the recount, or is
  // 'gerada' when the recount gives none.
  const status =
    remessa.status === 'cancelada' ? 'cancelada' : (statusDosPix(contagemDaRemessa(semEles, presencas)) ?? 'gerada')
  // The latest of the remaining verdicts. With none left it is undefined, which also clears
  // `conciliacao` and `conciliadoEm`.
  const ultimo = Object.values(conciliacao)
    .map(um => um.em)
    .sort()
    .at(-1)
  aberta.remessa = {
    ...semEles,
    status,
    conciliadoEm: ultimo,
    pagaEm: status === 'paga' ? remessa.pagaEm : undefined,
    conciliacao: ultimo ? conciliacao : undefined,
  }
}

/** Cada Pix leva a parte dele: o arquivo inteiro se lê das partes. */
function carimbar(
  { remessa }: RemessaAberta,
  etiquetas: readonly string[],
  carimbo: CarimboDaConciliacao | undefined,
  valorDe: (etiqueta: string) => number,
): RemessaDeEvento {
  const noExtrato = { ...remessa.noExtrato }
  for (const etiqueta of etiquetas) {
    if (!carimbo) delete noExtrato[etiqueta]
    else {
      const { antes: _, rateio, ...daLinha } = carimbo
      // When the stamp has a `rateio`, each label gets its own share: for a file with Pix of 10000
      // and 5000 cents, the stamps carry 10000 and 5000, not 15000 twice.
      noExtrato[etiqueta] = { ...daLinha, ...(rateio && { rateio: { ...rateio, parteCentavos: valorDe(etiqueta) } }) }
    }
  }
  return { ...remessa, noExtrato: Object.keys(noExtrato).length ? noExtrato : undefined }
}

export async function lerPixDaRemessa(mesa: LinhaNaMesa, tituloId: string): Promise<TituloNaMesa | null> {
  const { t, raiz, contexto } = mesa
  // Checked before any read, so someone who may not see event values gets no other answer.
  recusarSe(!veValores(contexto.ator) && 'O seu acesso não mostra o dinheiro dos eventos: peça a quem cuida dele.')
  const { remessaId, etiqueta } = remessaDoPix(tituloId)
  const aberta = await abrirUmaVez(mesa, remessaId)
  const empresas = aberta && (await t.buscar<Empresa>(`${raiz}/empresas`))
  const todos = aberta ? pixDasRemessas([aberta.remessa], [...aberta.presencas.values()], empresas!) : []
  const titulo = todos.find(({ id }) => id === tituloId)
  if (!aberta || !titulo) return null
  const valores = new Map(todos.map(({ id, valorCentavos }) => [id, valorCentavos]))
  return {
    titulo: umaDespesa(titulo),
    // Three paths: a title not yet paid is paid, a patch that empties `pagamentos` undoes the
    // payment, and anything else only updates stamp and months.
    gravar(patch: Partial<Despesa>) {
      // A title id without a label stands for the whole file, so the change covers all its labels.
      const etiquetas = etiqueta ? [etiqueta] : etiquetasDoArquivo(aberta.remessa)
      // Kept before the steps below replace `aberta.remessa`: the trail and the `semArquivo` test
      // need the earlier state.
      const antes = aberta.remessa
      if (titulo.status !== 'Pago') {
        // No partial payment: a Pix of 10000 cents with a patch of 9990 is refused.
        recusarSe(
          (patch.status !== 'Pago' || patch.valorPagoCentavos !== titulo.valorCentavos) &&
            `${titulo.descricao}: um Pix só se baixa pelo valor exato dele.`,
        )
        pagar(mesa, aberta, etiquetas, patch.conciliacao!.em)
      } else if ('pagamentos' in patch && !patch.pagamentos) {
        voltarAoBanco(mesa, aberta, etiquetas, 'desfeito na conciliação bancária')
        if (antes.semArquivo) {
          // Foi a linha que o criou.
          t.apagar(caminhoDaRemessa(contexto.ator.orgId, antes.id))
          anotarNaTrilha(t, contexto.ator, {
            acao: 'exclusao',
            colecao: 'eventos_remessas',
            docId: antes.id,
            antes: { ...antes },
            depois: null,
          })
          // Without this return, the write further down would bring the deleted remittance back.
          return
        }
      }
      aberta.remessa = {
        ...carimbar(aberta, etiquetas, patch.conciliacao, um => valores.get(idDoPix(remessaId, um)) ?? 0),
        ...(patch.mesesConciliados && {
          mesesConciliados: [...new Set([...(aberta.remessa.mesesConciliados ?? []), ...patch.mesesConciliados])],
        }),
      }
      const { id, ...depois } = aberta.remessa
      t.gravar(caminhoDaRemessa(contexto.ator.orgId, id), semVazios(depois))
      const [{ status }, { noExtrato }] = [antes, aberta.remessa]
      anotarNaTrilha(t, contexto.ator, {
        acao: 'alteracao',
        colecao: 'eventos_remessas',
        docId: id,
        antes: { status, noExtrato: antes.noExtrato },
        depois: { status: depois.status, noExtrato },
      })
    },
  }
}
