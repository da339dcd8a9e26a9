/*
 * Publishes payslips in two steps. Preparing works out each id and hash, compares them with what
 * is stored for the same months and returns a plan without writing anything. Publishing takes that
 * plan, checks the totals again, rereads what is stored to drop entries overtaken in the meantime,
 * and writes the rest in consecutive slices. The company brands come last, and only for companies
 * that had something published.
 */
import { gravarDocumento, horaDoServidor } from '@nuvem/cliente/banco'
import type { Empresa } from '@/cadastro/tipos'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { type Andamento, emFatias } from '@/data/trabalho/emFatias'
import { hashDoContracheque } from './assinaturas'
import { conferirContracheque } from './conferirContracheque'
import {
  COLECAO_CONTRACHEQUES,
  COLECAO_PORTAL_MARCAS,
  type Contracheque,
  idDoContracheque,
  origemCongelada,
  semLogoDaEmpresa,
} from './contracheque'
import { lerPorCompetencia } from './lerPorCompetencia'
import {
  type EntradaDaPublicacao,
  oQueAindaSePublica,
  type PlanoDePublicacao,
  planoDePublicacaoDosContracheques,
} from './planoDePublicacao'

const POR_GRAVACAO = 400

export type ItemAPublicar = Pick<EntradaDaPublicacao, 'funcionarioId' | 'empresaId' | 'documento'>
export type PublicacaoPreparada = PlanoDePublicacao & { total: number }
type EmpresaComMarca = Pick<Empresa, 'id' | 'nome' | 'logoDataUrl' | 'cor'>

const lerPublicados = (entradas: readonly EntradaDaPublicacao[]) =>
  lerPorCompetencia<Contracheque>(
    COLECAO_CONTRACHEQUES,
    entradas.map(({ documento }) => documento.competencia),
  )

export async function prepararPublicacaoDosContracheques(
  itens: readonly ItemAPublicar[],
): Promise<PublicacaoPreparada> {
  const entradas = await emFatias(itens, async ({ funcionarioId, empresaId, documento }) => ({
    funcionarioId,
    empresaId,
    documento,
    origem: documento.origem,
    id: idDoContracheque(empresaId, documento.competencia, documento.tipo, funcionarioId),
    hash: await hashDoContracheque(documento),
  }))
  // Only frozen entries can be published, so only their months are read; the others still count in
  // `total` and `semFechar`.
  const publicados = await lerPublicados(entradas.filter(({ origem }) => origemCongelada(origem)))
  return { ...planoDePublicacaoDosContracheques(entradas, publicados), total: entradas.length }
}

/**
 * The error says nothing was published, which holds only while this runs before the first write.
 */
function exigirQueFechem(entradas: readonly EntradaDaPublicacao[]): void {
  for (const { documento } of entradas) {
    const { fecha, motivos } = conferirContracheque(documento)
    if (fecha) continue
    throw new Error(
      `O contracheque de ${documento.pessoa.nome || 'uma pessoa'} não fecha (${motivos[0] ?? 'linhas × total'}) — nada foi publicado. Prepare a publicação de novo.`,
    )
  }
}

/**
 * Replaces the whole record, so the acknowledgement and the opening start from null. That is why
 * payslips already seen with the same numbers must be filtered out beforehand.
 */
const registro = (
  { id, funcionarioId, empresaId, documento, hash }: EntradaDaPublicacao,
  autor: string,
): ItemDoLote => ({
  name: COLECAO_CONTRACHEQUES,
  id,
  criar: true,
  substituir: true,
  semLog: true,
  data: {
    funcionarioId,
    empresaId,
    hash,
    competencia: documento.competencia,
    tipo: documento.tipo,
    documento: semLogoDaEmpresa(documento),
    publicadoEm: horaDoServidor(),
    publicadoPor: autor,
    ciencia: null,
    abertoEm: null,
  },
})

/**
 * With 403 entries and a failure in the second slice, `feitos` is 400 and 3 are reported as not
 * published.
 */
const parouNoMeio = (feitos: number, total: number, erro: unknown) =>
  new Error(
    `A publicação parou no meio: ${feitos} de ${total} contracheque(s) já estão publicados; os outros ${total - feitos} não. Publique de novo — só os que faltam vão. (${erro instanceof Error ? erro.message : erro})`,
    { cause: erro },
  )

/**
 * A failure here only warns: the payslips are already stored by then, and throwing would make a
 * finished publication look failed.
 */
async function gravarMarca({ id, nome, logoDataUrl, cor }: EmpresaComMarca): Promise<void> {
  const marca = { nome: nome ?? '', logoDataUrl: logoDataUrl ?? null, cor: cor ?? null, atualizadoEm: horaDoServidor() }
  try {
    await gravarDocumento(docDoAmbiente(COLECAO_PORTAL_MARCAS, id), marca)
  } catch (erro) {
    console.warn('portal: marca da empresa não gravada', erro)
  }
}

/** Uma fatia depois da outra: se uma falha, sabe-se quantos foram, e publicar de novo manda só o resto. */
export async function publicarContracheques(
  plano: Pick<PlanoDePublicacao, 'publicar'>,
  autor: string | null | undefined,
  empresas: readonly EmpresaComMarca[],
  aoAvancar?: (andamento: Andamento) => void,
): Promise<number> {
  exigirQueFechem(plano.publicar)
  // Read again because time may have passed since the plan was prepared. `total` therefore counts
  // what is really sent, which can be less than the plan, or zero.
  const publicar = oQueAindaSePublica(plano, await lerPublicados(plano.publicar))
  const total = publicar.length
  for (let feitos = 0; feitos < total; feitos += POR_GRAVACAO) {
    // Reported before each slice: 403 entries give 0 and then 400, and the full total is not
    // reported.
    aoAvancar?.({ feitos, total })
    try {
      await gravarEmLote(publicar.slice(feitos, feitos + POR_GRAVACAO).map(entrada => registro(entrada, autor || 'DP')))
    } catch (erro) {
      // If the first slice fails there is no partial progress to tell, so the original error goes
      // up untouched.
      throw feitos ? parouNoMeio(feitos, total, erro) : erro
    }
  }
  const publicaram = new Set(publicar.map(({ empresaId }) => empresaId))
  for (const empresa of empresas) if (publicaram.has(empresa.id)) await gravarMarca(empresa)
  return total
}
