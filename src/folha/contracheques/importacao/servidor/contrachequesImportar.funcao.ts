/*
 * Writes a batch of imported payslips on the server. Limits, the existence of people and
 * companies, and the consistency of each item are checked before the transaction; the limits on
 * withdrawals need the stored documents, so they are checked inside it. The transaction then
 * writes the payslips that changed, marks the withdrawn ones and creates the import's record if it
 * is not there yet. Sending the same batch again skips payslips whose hash is already stored.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { CamposDe } from '@nuvem/comum/colecoes'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { Instante } from '@nuvem/comum/valores'
import type { Transacao } from '@nuvem/servidor/banco'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import type { z } from 'zod'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { conferirLimites } from '@/sessao/servidor/limites'
import { fechaAFolha } from '../../../direitos'
import { hashDoContracheque } from '../../assinaturas'
import { idDoContracheque } from '../../contracheque'
import {
  COLECAO_IMPORTACOES,
  COLECAO_IMPORTADOS,
  type ContrachequeImportado,
  TIPOS_DE_IMPORTACAO,
  type VersaoAnterior,
} from '../tipos'
import { pedidoDeImportacao } from './pedidoDeImportacao'

const VERSOES_GUARDADAS = 10

type Pedido = z.output<typeof pedidoDeImportacao>

const comOsIds = (ids: readonly string[]) => ({
  filtros: [[CAMPO_ID, 'in', [...new Set(ids)]] as [string, 'in', string[]]],
})

/**
 * Recomputes the id and the hash from the document instead of accepting the ones sent. The type
 * and the company inside the document must also agree with the fields around it, or the whole
 * request is refused.
 */
async function conferirItem({ id, corpo }: Pedido['itens'][number]): Promise<void> {
  const { empresaId, funcionarioId, documento, tipoDaImportacao, hash } = corpo
  const confere =
    id === idDoContracheque(empresaId, documento.competencia, documento.tipo, funcionarioId) &&
    documento.tipo === TIPOS_DE_IMPORTACAO[tipoDaImportacao].tipo &&
    documento.empresa.id === empresaId &&
    hash === (await hashDoContracheque(documento))
  if (!confere)
    throw new ErroDaNuvem('invalid-argument', `O contracheque de ${documento.pessoa.nome} não confere com o enviado.`)
}

async function exigirQueExistam({ banco, ator }: Contexto, colecao: string, ids: string[], oQue: string) {
  // The count is compared with the number of distinct ids, since the query drops repeats: for a,
  // a, b it must find 2. An empty list skips the query.
  if (ids.length && (await banco.contar(caminhoDaColecao(ator.orgId, colecao), comOsIds(ids))) < new Set(ids).size)
    throw new ErroDaNuvem('not-found', `${oQue} da importação não está mais no cadastro. Leia o arquivo de novo.`)
}

/**
 * Newest first. The version about to be replaced goes to the front, and once 10 are kept the
 * oldest falls off the end. A withdrawn document contributes only its earlier versions.
 */
function anterioresDe(guardado: ContrachequeImportado | undefined): VersaoAnterior[] {
  if (!guardado) return []
  const { importacaoId, versao, hash, importadoEm, documento, retirado, anteriores } = guardado
  const atual = retirado ? [] : [{ importacaoId, versao, hash, importadoEm, liquido: documento.liquido }]
  return [...atual, ...anteriores].slice(0, VERSOES_GUARDADAS)
}

async function gravar(t: Transacao, { importacaoId, itens, retirar, registro }: Pedido, contexto: Contexto) {
  const { ator } = contexto
  const colecao = caminhoDaColecao(ator.orgId, COLECAO_IMPORTADOS)
  const ids = [...itens.map(({ id }) => id), ...retirar]
  const guardados = mapaPorId(ids.length ? await t.buscar<ContrachequeImportado>(colecao, comOsIds(ids)) : [])
  // Repeated ids collapse into one, and ids with no stored document are dropped without an error.
  const aRetirar = [...new Set(retirar)].flatMap(id => guardados.get(id) ?? [])
  // The request brings only ids for withdrawals, so the companies to check against the caller's
  // limits come from the stored documents. This has to run before the first write below.
  await conferirLimites(contexto, { empresa: aRetirar.map(({ empresaId }) => empresaId) })
  const carimbo = { importadoEm: Instante.deMillis(Date.now()), importadoPor: (ator.nome || 'DP').slice(0, 120) }

  // An equal hash means there is nothing to write, except when the payslip had been withdrawn:
  // importing it again brings it back.
  const mudados = itens.filter(({ id, corpo }) => guardados.get(id)?.hash !== corpo.hash || guardados.get(id)?.retirado)
  for (const { id, corpo } of mudados) {
    // Version and history come from the document read in this transaction, not from the plan shown
    // on screen. A first import gets version 1.
    const [guardado, { competencia, tipo }] = [guardados.get(id), corpo.documento]
    t.gravar(`${colecao}/${id}`, {
      ...corpo,
      ...carimbo,
      importacaoId,
      competencia,
      tipo,
      ano: Number(competencia.slice(0, 4)),
      versao: (guardado?.versao ?? 0) + 1,
      anteriores: anterioresDe(guardado),
      retirado: false,
      retiradoEm: null,
      retiradoPor: null,
    } satisfies CamposDe<typeof COLECAO_IMPORTADOS>)
  }
  // Payslips already withdrawn are skipped, so they keep the time and the name of the first
  // withdrawal.
  const retirados = aRetirar.filter(({ retirado }) => !retirado)
  const retirada = { retirado: true, retiradoEm: carimbo.importadoEm, retiradoPor: carimbo.importadoPor }
  for (const { id } of retirados) t.atualizar(`${colecao}/${id}`, retirada)

  const doRegistro = `${caminhoDaColecao(ator.orgId, COLECAO_IMPORTACOES)}/${importacaoId}`
  // The record is optional in a request. When it comes, the existing document under the same
  // importacaoId prevents a repeated request from creating it, or its trail entry, a second time.
  if (registro && !(await t.ler(doRegistro))) {
    t.criar(doRegistro, {
      ...registro,
      ...carimbo,
      empresaId: registro.empresas.join('+'),
    } satisfies CamposDe<typeof COLECAO_IMPORTACOES>)
    const resumo = `Importou ${registro.resumo.pessoas - registro.resumo.foraDoArquivo} contracheque(s) e retirou ${retirados.length}.`
    const alvo = registro.arquivos.join(', ')
    anotarAcaoNaTrilha(t, ator, { colecao: COLECAO_IMPORTADOS, docId: importacaoId, alvo, resumo })
  }
  // Counts what was written rather than what was sent: 5 items with 2 unchanged give 3.
  return { gravados: mudados.length, retirados: retirados.length }
}

export default funcao({
  entrada: pedidoDeImportacao,
  quem: fechaAFolha,
  async executar(pedido, contexto) {
    const pessoas = pedido.itens.map(({ corpo }) => corpo.funcionarioId)
    const empresas = [...pedido.itens.map(({ corpo }) => corpo.empresaId), ...(pedido.registro?.empresas ?? [])]
    // Covers the companies named in the record as well as those of the items, and comes before the
    // existence queries, so a caller outside the limits is refused first.
    await conferirLimites(contexto, { pessoa: pessoas, empresa: empresas })
    await exigirQueExistam(contexto, 'funcionarios', pessoas, 'Uma pessoa')
    await exigirQueExistam(contexto, 'empresas', empresas, 'Uma empresa')
    for (const item of pedido.itens) await conferirItem(item)
    return contexto.banco.transacao(t => gravar(t, pedido, contexto))
  },
})
