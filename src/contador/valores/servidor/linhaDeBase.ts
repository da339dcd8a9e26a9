/*
 * Builds a company's baseline: a draft lot with the values its open records use and no accountant
 * has decided yet. abrirLinhaDeBase picks the lot id, compares the records with the published
 * values, and stores the items beside a snapshot of the fields. mudancasDaLinhaDeBase later
 * compares that snapshot with the current records and looks in the logs for who made each change.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Empresa } from '@/cadastro/tipos'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { type Leitor, valoresPublicados } from '@/data/contador/servidor/publicados'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { rotuloDoCampo } from '@/data/trilha/campos'
import type { RegistroDeAuditoria } from '@/data/trilha/mudanca'
import type { Ator } from '@/sessao/permissoes/ator'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { importarLinhaDeBase, mudancasDesdeAImportacao, retratoDosCampos } from '../importarLinhaDeBase'
import { idDaLinhaDeBase, MAXIMO_DE_LINHAS_DE_BASE, novoRascunho } from '../lote'
import type { LoteDoContador, MudancaDesdeAImportacao } from '../tipos'
import { caminhoDoLote, emAbertoNaEmpresa, itensDoLote, linhasDeBaseDaEmpresa, retratoDoLote } from './lotes'

/** A que ainda é rascunho é refeita do zero; senão, a empresa ganha a seguinte. */
async function idParaImportar(t: Transacao, orgId: string, empresaId: string): Promise<string> {
  const anteriores = await linhasDeBaseDaEmpresa(t, orgId, empresaId)
  if (anteriores.some(({ situacao }) => situacao === 'aguardando_aprovacao'))
    throw recusa('A linha de base desta empresa está esperando o administrador.')
  const rascunho = anteriores.find(({ situacao }) => situacao === 'rascunho')
  if (rascunho) return rascunho.id
  // The count includes published and undone baselines. With two on file and no draft among them,
  // the next one is number 3.
  if (anteriores.length >= MAXIMO_DE_LINHAS_DE_BASE)
    throw recusa(`Esta empresa já teve ${MAXIMO_DE_LINHAS_DE_BASE} linhas de base: publique os valores um a um.`)
  return idDaLinhaDeBase(empresaId, anteriores.length + 1)
}

export async function abrirLinhaDeBase(t: Transacao, banco: Leitor, ator: Ator, empresaId: string): Promise<string> {
  const { orgId, uid } = ator
  const empresa = await t.ler<Empresa>(`orgs/${orgId}/empresas/${empresaId}`)
  if (!empresa) throw recusa('Esta empresa não está mais no cadastro do cliente.')
  const loteId = await idParaImportar(t, orgId, empresaId)
  const alvos = await emAbertoNaEmpresa(banco, orgId, empresaId)
  const publicados = (await valoresPublicados(t, orgId)).filter(valor => valor.empresaId === empresaId)
  const base = await baseDoAmbiente(banco, orgId)
  const { itens, ...achados } = importarLinhaDeBase(empresaId, alvos, publicados, hoje(), base)
  if (!itens.length) throw recusa('Tudo o que o sistema usa já foi decidido por um contador: não há o que importar.')
  const agora = agoraEmISO()
  const titulo = `Linha de base — ${empresa.nome}`
  t.gravar(
    caminhoDoLote(orgId, loteId),
    novoRascunho({ empresaId, titulo, origem: 'linha_de_base', ...achados }, uid, agora),
  )
  // Keeps the fields as they were at the import, in one JSON text, so that later changes can be
  // found. Without it mudancasDaLinhaDeBase reports none.
  t.gravar(retratoDoLote(orgId, loteId), { json: JSON.stringify(retratoDosCampos(alvos)) })
  // A reused draft still has the items of the previous import; left there, they would be mixed
  // with the new ones.
  for (const { id } of await t.buscar(itensDoLote(orgId, loteId))) t.apagar(`${itensDoLote(orgId, loteId)}/${id}`)
  for (const item of itens)
    t.criar(`${itensDoLote(orgId, loteId)}/${novoId()}`, { ...item, atualizadoPorUid: uid, atualizadoEm: agora })
  anotarNaCentral(t, ator, { acao: 'importar-linha-de-base', empresaId, alvo: titulo })
  return loteId
}

async function quemMudou(
  leitor: Leitor,
  orgId: string,
  desde: string,
  { colecao, docId, campo }: MudancaDesdeAImportacao,
) {
  // docId alone may match records of different collections, so colecao is checked on the result.
  // Newest first makes the first match the latest change.
  const registros = await leitor.buscar<RegistroDeAuditoria>(`orgs/${orgId}/logs`, {
    filtros: [
      ['docId', '==', docId],
      ['quando', '>=', desde],
    ],
    ordem: [['quando', 'desc']],
  })
  // The log names fields by label, and the label is looked up for the top-level part:
  // retencoes.inssRetido is searched as retencoes. startsWith then also accepts labels that go on
  // to name a subfield.
  const rotulo = rotuloDoCampo(campo.split('.')[0]!)
  const ultimo = registros.find(
    um => um.colecao === colecao && um.mudancas.some(mudanca => mudanca.campo.startsWith(rotulo)),
  )
  return { quem: ultimo?.quemNome ?? null, quando: ultimo?.quando ?? null }
}

export async function mudancasDaLinhaDeBase(
  leitor: Leitor,
  orgId: string,
  { id, empresaId, criadoEm }: LoteDoContador,
): Promise<MudancaDesdeAImportacao[]> {
  const retrato = await leitor.ler<{ json: string }>(retratoDoLote(orgId, id))
  // With no snapshot there is nothing to compare: the answer is an empty list, not an error.
  if (!retrato) return []
  const alvos = await emAbertoNaEmpresa(leitor, orgId, empresaId)
  const mudancas = mudancasDesdeAImportacao(JSON.parse(retrato.json), alvos)
  return Promise.all(
    mudancas.map(async mudanca => ({ ...mudanca, ...(await quemMudou(leitor, orgId, criadoEm, mudanca)) })),
  )
}
