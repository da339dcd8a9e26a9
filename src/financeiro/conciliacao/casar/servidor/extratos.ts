/*
 * Brings a stored bank statement into its account's reconciliation queue, and takes it out again
 * when someone excludes it. Both operations start from the statement record and its account, and
 * parse the stored file again instead of relying on lines kept elsewhere. Importing hands the
 * parsed lines, the open queues and what is already settled to a planner, then saves the session
 * it proposes. Excluding goes through the account's sessions first, then the account's reconciled
 * date, and marks the record itself last.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { MarcaDeEscrita } from '@nuvem/comum/valores'
import { z } from 'zod'
import { decodificarTexto } from '@/data/arquivos/decodificarTexto'
import { diaBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import type { ContaFinanceira } from '../../../contas/tipos'
import { conciliadoAteDaConta } from '../../extratos/frescorDoExtrato'
import { carimbarAConta } from '../../extratos/servidor/naConta'
import type { ExtratoImportado } from '../../tipos'
import { comONomeConhecido, jaFeitasDaConta } from '../jaFeitas'
import { chaveDoArquivo, lerOfx } from '../lerOfx'
import { motivoValido } from '../linha'
import { planejarImportacao, SEM_SALDO, saldoMaisNovo } from '../planejarImportacao'
import { RecusaDaConciliacao, recusaDoTamanho, recusarSe } from '../recusa'
import { EXTRATO_EXCLUIDO, encerrarSessao, recalcularSessao, retirarLinhasDoExtrato } from '../sessao'
import type { Extrato, LinhaDoExtrato, SessaoDeConciliacao } from '../tipos'
import {
  anotarAtividade,
  anotarNaSessao,
  lerCarimbados,
  lerConta,
  lerLotes,
  lerOutrasFilas,
  lerSessaoAberta,
  type MesaDaConciliacao,
  salvarSessao,
} from './mesa'
import { operacao } from './operacao'

/**
 * Gives both operations the same entry check: a missing or already excluded statement is refused
 * before anything is written. The bank details come from the statement record, not from the
 * account, and absent ones become null so that daConta has every key.
 */
async function lerRegistro(mesa: MesaDaConciliacao, extratoId: string) {
  const registro = await mesa.t.ler<ExtratoImportado>(`${mesa.raiz}/extratos_importados/${extratoId}`)
  if (!registro) throw new RecusaDaConciliacao('Este extrato não existe mais.')
  const conta = await lerConta(mesa, registro.contaId)
  recusarSe(!!registro.excluido && 'Este extrato já foi excluído — a tela foi atualizada.')
  const { bancoNome, agencia, contaNumero } = registro
  const daConta = {
    contaId: conta.id,
    empresaId: conta.empresaId ?? null,
    contaApelido: conta.apelido,
    bancoNome: bancoNome ?? null,
    agencia: agencia ?? null,
    contaNumero: contaNumero ?? null,
  }
  return { registro, conta, daConta }
}

/** Daqui para cima, quem espera pelo servidor dava pela leitura; abaixo, levar o arquivo a outra linha demora mais do que lê-lo. */
const EXTRATO_GRANDE = 200_000

/**
 * Needs only an extratoId, so a session's file entry can be passed as it is. It does not look at
 * the record's excluido: callers that care filter beforehand, as lerRegistro and tirarDaFila do.
 */
export async function relerOArquivo(
  { t, raiz, contexto }: MesaDaConciliacao,
  { extratoId }: { extratoId: string },
): Promise<Extrato> {
  const registro = await t.ler<ExtratoImportado>(`${raiz}/extratos_importados/${extratoId}`)
  const semArquivo = new RecusaDaConciliacao('O arquivo deste extrato não foi guardado — importe-o de novo.')
  if (!registro?.arquivoPath) throw semArquivo
  // Only a file the storage reports as not found becomes the request to import again. Other
  // failures go up unchanged, so a passing storage error is not mistaken for a lost file.
  const bytes = await contexto.lerArquivo(registro.arquivoPath).catch(erro => {
    throw erro instanceof ErroDaNuvem && erro.code.endsWith('not-found') ? semArquivo : erro
  })
  const conta = registro.contaNoArquivo
  // A file of 199,999 bytes is parsed here; from 200,000 on it goes to the lerExtrato job, with
  // the same account number from the file.
  if (bytes.length < EXTRATO_GRANDE) return lerOfx(decodificarTexto(bytes), conta)
  const { trabalhos, ator } = contexto
  const opcoes = { ambiente: ator.orgId }
  return trabalhos.fazer<typeof import('./lerExtrato.trabalho')>('lerExtrato', { bytes, conta }, opcoes)
}

/**
 * Everything is read before the plan is made, and the writes come after the size check. The plan
 * may bring no session; then no queue is saved, but the account is still stamped with the
 * statement's last day.
 */
export const importar = operacao(z.object({ extratoId: umId }), async ({ extratoId }, mesa) => {
  const { registro, conta, daConta } = await lerRegistro(mesa, extratoId)
  const extrato = await relerOArquivo(mesa, { extratoId })
  recusarSe(!extrato.transacoes.length && 'O arquivo guardado não tem lançamentos.')
  const dias = extrato.transacoes.map(({ data }) => data)
  const outras = await lerOutrasFilas(mesa, conta, ({ estado }) => estado === 'aberta')
  const { cabecalho, lotes, ...plano } = planejarImportacao({
    conta: daConta,
    tipoDaConta: conta.tipo,
    extrato,
    novoId: novoId(),
    ato: mesa.ato,
    arquivo: { hash: chaveDoArquivo(registro), nome: registro.nomeArquivo, extratoId },
    aberta: await lerSessaoAberta(mesa, conta),
    outras,
    jaFeitas: jaFeitasDaConta(await lerCarimbados(mesa, dias), conta, mesa.ato),
  })
  // The size limit counts the account's other open queues too: 300 lines in this session and 200
  // in another are judged as 500.
  const noutras = somaDe(outras, fila => fila.cabecalho.total)
  recusarSe(cabecalho && recusaDoTamanho(cabecalho.total + noutras))
  // A sessão nova toma o lugar da que a conta apontava sem estar aberta.
  if (cabecalho)
    salvarSessao(mesa, plano.tipo === 'nova' ? { ...conta, conciliacaoAbertaId: null } : conta, cabecalho, lotes)
  if (cabecalho && plano.tipo === 'continua')
    anotarNaSessao(
      mesa,
      'continuou',
      cabecalho,
      `${plano.novas} linha(s) nova(s), ${plano.repetidas} já estavam na fila`,
    )
  carimbarAConta(mesa, conta, extrato.ate)
  return plano
})

/**
 * Returns null for an empty list, which recusarSe lets through. With 7 worked lines the message
 * says 7, shows the first five and ends them with an ellipsis; a line without memo shows its type
 * instead.
 */
function recusaDasTrabalhadas(linhas: readonly LinhaDoExtrato[]): string | null {
  if (!linhas.length) return null
  const primeiras = linhas.slice(0, 5).map(({ data, memo, tipo }) => `${diaBr(data)} ${memo || tipo}`)
  return `${linhas.length} linha(s) deste extrato já foram conciliadas, criadas ou ignoradas por alguém (${primeiras.join('; ')}${linhas.length > 5 ? '…' : ''}). Excluir o extrato não desfaz baixa: abra a conciliação, use "Desfazer" em cada uma e volte aqui.`
}

/**
 * Withdraws one file from a session that is not closed. The caller must have found the hash among
 * the session's files not yet excluded, because the lookup of the file to reread counts on it.
 */
async function tirarDaFila(
  mesa: MesaDaConciliacao,
  conta: ContaFinanceira,
  sessao: SessaoDeConciliacao,
  hash: string,
  motivo: string,
) {
  const { ato } = mesa
  const vivos = sessao.arquivos.filter(({ excluido }) => !excluido)
  const ficam = vivos.filter(arquivo => arquivo.hash !== hash)
  const lotes = await lerLotes(mesa, sessao)
  const naFila = lotes.flatMap(({ linhas }) => linhas)
  const excluidas = await relerOArquivo(mesa, vivos.find(arquivo => arquivo.hash === hash)!)
  const outros = await Promise.all(ficam.map(arquivo => relerOArquivo(mesa, arquivo)))
  // The excluded file goes first so that destructuring separates it from the files that stay. All
  // are matched against the queue's lines before the withdrawal, which also receives the
  // transactions of the remaining files, since the same movement may appear in more than one.
  const [transacoes = [], ...manter] = [excluidas, ...outros].map(um =>
    comONomeConhecido(um.transacoes, naFila, undefined, conta),
  )
  const saida = retirarLinhasDoExtrato(lotes, transacoes, motivo, ato, manter.flat())
  // Must come before salvarSessao: one line already worked on by someone stops the whole
  // exclusion.
  recusarSe(recusaDasTrabalhadas(saida.trabalhadas))
  const excluido = { porNome: ato.porNome, em: ato.em, motivo }
  // The entry is marked, not removed, so the history stays and later passes skip it by its
  // excluido.
  const arquivos = sessao.arquivos.map(um => (um.hash === hash ? { ...um, excluido } : um))
  // The balance is rebuilt from the remaining files alone, starting at SEM_SALDO, so the excluded
  // file's balance cannot survive in the session.
  const semEle = { ...sessao, arquivos, ...outros.reduce(saldoMaisNovo, SEM_SALDO) }
  // Encerra antes de recontar: sem pendentes, ela passaria por concluída.
  const encerrouAFila = !ficam.length && sessao.estado === 'aberta'
  const depois = encerrouAFila ? encerrarSessao(semEle, `${EXTRATO_EXCLUIDO}${motivo}`, ato).cabecalho : semEle
  salvarSessao(mesa, conta, recalcularSessao(depois, saida.lotesMudados, ato).cabecalho, saida.lotesMudados)
  return { retiradas: saida.retiradas, encerrouAFila }
}

/** O dia conferido volta ao do último arquivo que fica, a não ser que já venha de depois do excluído. */
async function recuarConciliadoAte({ t, raiz }: MesaDaConciliacao, conta: ContaFinanceira, excluido: ExtratoImportado) {
  // ISO days compare correctly as text. If the account is reconciled to 2024-04-10 and the
  // excluded statement ends on 2024-03-31, the date came from something later and stays.
  if (!conta.conciliadoAte || !excluido.ate || conta.conciliadoAte > excluido.ate) return
  const daConta = await t.buscar<ExtratoImportado>(`${raiz}/extratos_importados`, {
    filtros: [['contaId', '==', conta.id]],
  })
  // Left out by id because the record is only marked as excluded after this function returns.
  const ficam = daConta.filter(({ id }) => id !== excluido.id)
  // Only the id and nickname are passed, so the account's present date cannot influence the
  // answer. With 2024-03-31 on the account and a last remaining statement ending on 2024-02-29,
  // the account goes back to 2024-02-29.
  const ultimo = conciliadoAteDaConta({ id: conta.id, apelido: conta.apelido }, ficam)
  if ((ultimo.ate ?? '') >= conta.conciliadoAte) return
  // Where the remaining statements give no value, this marker deletes the field, so no old date or
  // name is left behind.
  const sai = new MarcaDeEscrita({ $m: 'apagar' })
  t.atualizar(`${raiz}/contas_financeiras/${conta.id}`, {
    conciliadoAte: ultimo.ate ?? sai,
    conciliadoPor: ultimo.por ?? sai,
    conciliadoEm: ultimo.importadoEm ?? sai,
  })
}

export const excluirExtrato = operacao(
  z.object({ extratoId: umId, motivo: z.string().max(300) }),
  async (pedido, mesa) => {
    const [{ t, raiz, ato, contexto }, { extratoId }, motivo] = [mesa, pedido, motivoValido(pedido.motivo)]
    recusarSe(!motivo && 'Escreva o motivo de excluir este extrato (pelo menos 5 letras) — fica registrado.')
    const { registro, conta, daConta } = await lerRegistro(mesa, extratoId)
    const hash = chaveDoArquivo(registro)
    const resposta = { retiradas: 0, encerrouAFila: false }
    const sessoes = await t.buscar<SessaoDeConciliacao>(`${raiz}/conciliacoes`, {
      filtros: [['contaId', '==', conta.id]],
    })
    for (const sessao of sessoes) {
      // A session that never had this file, or where it is already excluded, is left alone.
      if (!sessao.arquivos.some(um => um.hash === hash && !um.excluido)) continue
      // As linhas da fila encerrada ficam como estão, mas o fluxo de caixa não pode mais partir do saldo dela.
      if (sessao.estado === 'encerrada') {
        t.atualizar(`${raiz}/conciliacoes/${sessao.id}`, SEM_SALDO)
        continue
      }
      const { retiradas, encerrouAFila } = await tirarDaFila(mesa, conta, sessao, hash, motivo)
      resposta.retiradas += retiradas
      resposta.encerrouAFila ||= encerrouAFila
    }
    await recuarConciliadoAte(mesa, conta, registro)
    const excluido = { ...ato, motivo }
    t.atualizar(`${raiz}/extratos_importados/${extratoId}`, { excluido })
    anotarNaTrilha(t, contexto.ator, {
      acao: 'alteracao',
      colecao: 'extratos_importados',
      docId: extratoId,
      antes: registro,
      depois: { ...registro, excluido },
    })
    anotarAtividade(mesa, 'excluiu', { ...daConta, nomeArquivo: registro.nomeArquivo, extratoId }, motivo)
    return resposta
  },
)
