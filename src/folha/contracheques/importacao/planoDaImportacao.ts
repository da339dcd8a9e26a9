/*
 * Compares the import rows with what was imported before and with what is published, and decides
 * what would happen to each payslip. One loop builds a single item per payslip id and also notes
 * everyone the file mentions; those notes then separate people who are truly absent from those
 * whose row was left out. Nothing is written here, and the hashes must arrive ready, keyed by row.
 */
import { assinaturaDoConteudoDoContracheque as assinatura } from '../assinaturas'
import { type Contracheque, idDoContracheque } from '../contracheque'
import { type DocumentoDePagamento, mascararCpf } from '../documento'
import type { LinhaDaImportacao } from './linhasDaImportacao'
import type { AcaoDaImportacao, ContrachequeImportado, TipoDaImportacao } from './tipos'

export interface ItemDaImportacao {
  id: string
  chave: string
  acao: AcaoDaImportacao
  nome: string
  funcionarioId: string
  empresaId: string
  documento: DocumentoDePagamento
  hash: string
  /**
   * Null when there is nothing to compare with: never imported, or imported and later withdrawn.
   */
  liquidoAntes: number | null
  perdeCiencia: boolean
  versao: number
}

interface Comparacao {
  /** Pela chave da linha. */
  hashes: ReadonlyMap<string, string>
  existentes: ReadonlyMap<string, ContrachequeImportado>
  publicados: ReadonlyMap<string, Contracheque>
}

/**
 * The hash is tested first. When it differs but the content signatures match, the change lies
 * outside what the signature covers, so it counts as identification only.
 */
function acaoSobre(atual: ContrachequeImportado | undefined, documento: DocumentoDePagamento, hash: string) {
  if (!atual) return 'novo'
  if (atual.hash === hash) return 'igual'
  return assinatura(atual.documento) === assinatura(documento) ? 'identificacao' : 'mudou'
}

export function planoDaImportacao(
  linhas: readonly LinhaDaImportacao[],
  tipoDaImportacao: TipoDaImportacao,
  { hashes, existentes, publicados }: Comparacao,
) {
  const porId = new Map<string, ItemDaImportacao>()
  // Quem veio com uma célula ilegível, ou já não se acha no cadastro, está no arquivo: não é um ausente a retirar.
  const noArquivo = new Set<string>()
  for (const { chave, situacao, recibo, contracheque: documento, funcionarioId, empresaId } of linhas) {
    if (!documento || !funcionarioId || !empresaId) {
      // Without both ids there is no payslip id to note, so month, name and masked CPF stand in
      // for it. veioNoArquivo joins the same three parts in the same order, and the two must stay
      // alike.
      noArquivo.add([recibo.competencia, recibo.nome, mascararCpf(recibo.cpf)].join('|'))
      continue
    }
    const id = idDoContracheque(empresaId, documento.competencia, documento.tipo, funcionarioId)
    noArquivo.add(id)
    // The id was noted just above, so a row left out still keeps its person from being listed as
    // absent. For a repeated id, the first row that goes in wins.
    if (situacao === 'fora' || porId.has(id)) continue
    const guardado = existentes.get(id)
    const publicado = publicados.get(id)
    // The assertion relies on the caller having a hash for each row that reaches this point.
    const hash = hashes.get(chave)!
    // A withdrawn payslip is compared as if it did not exist, but its version number goes on:
    // withdrawn at version 3, it comes back as 'novo' with version 4. An 'igual' one stays at 3.
    const atual = guardado?.retirado ? undefined : guardado
    const acao = acaoSobre(atual, documento, hash)
    porId.set(id, {
      id,
      chave,
      acao,
      funcionarioId,
      empresaId,
      documento,
      hash,
      nome: documento.pessoa.nome,
      liquidoAntes: atual?.documento.liquido ?? null,
      perdeCiencia: acao === 'mudou' && !!publicado?.ciencia && publicado.documento.origem !== 'congelado',
      versao: (guardado?.versao ?? 0) + (acao === 'igual' ? 0 : 1),
    })
  }
  const itens = [...porId.values()]
  const folhaDe = ({ empresaId, documento }: Pick<ItemDaImportacao, 'empresaId' | 'documento'>) =>
    `${empresaId}|${documento.competencia}|${documento.tipo}`
  // Absences are looked for only in the company, month and type combinations that have items here.
  // A file for one company does not list the people of another as absent.
  const folhas = new Set(itens.map(folhaDe))
  const veioNoArquivo = ({ id, competencia, documento: { pessoa } }: ContrachequeImportado) =>
    noArquivo.has(id) || noArquivo.has([competencia, pessoa.nome, pessoa.cpf].join('|'))
  const ausentes = [...existentes.values()]
    .filter(antigo => !antigo.retirado && antigo.tipoDaImportacao === tipoDaImportacao)
    .filter(antigo => folhas.has(folhaDe(antigo)) && !veioNoArquivo(antigo))
    .map(({ id, documento }) => ({ id, nome: documento.pessoa.nome, publicado: publicados.has(id) }))
  const com = (acao: AcaoDaImportacao) => itens.filter(item => item.acao === acao).length
  return {
    itens,
    ausentes,
    novos: com('novo'),
    iguais: com('igual'),
    mudaram: com('mudou'),
    soIdentificacao: com('identificacao'),
    perdemCiencia: itens.filter(({ perdeCiencia }) => perdeCiencia).length,
    ausentesPublicados: ausentes.filter(({ publicado }) => publicado).length,
  }
}

export type PlanoDaImportacao = ReturnType<typeof planoDaImportacao>
