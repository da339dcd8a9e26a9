import { sha256Hex } from '@/data/texto/sha256'
import { semLogoDaEmpresa } from './contracheque'
import type { DocumentoDePagamento } from './documento'

/** O mesmo texto para o mesmo valor, em qualquer ordem que as chaves tenham vindo. */
export function jsonCanonico(valor: unknown): string {
  if (Array.isArray(valor)) return `[${Array.from(valor, jsonCanonico).join(',')}]`
  if (typeof valor !== 'object' || valor === null) return JSON.stringify(valor ?? null)
  const campos = Object.entries(valor)
    .filter(([, campo]) => campo !== undefined)
    .sort(([a], [b]) => (a < b ? -1 : 1))
  return `{${campos.map(([chave, campo]) => `${JSON.stringify(chave)}:${jsonCanonico(campo)}`).join(',')}}`
}

/** O logo fica de fora: trocá-lo não publica nada de novo. */
export const hashDoContracheque = (documento: DocumentoDePagamento): Promise<string> =>
  sha256Hex(jsonCanonico(semLogoDaEmpresa(documento)))

/** Só os números: dois documentos com a mesma assinatura diferem apenas na identificação. */
export function assinaturaDoConteudoDoContracheque(documento: DocumentoDePagamento | null | undefined): string {
  if (!documento) return ''
  const { tipo, competencia, liquido, totalProventos, totalDescontos } = documento
  const verbas = documento.verbas.map(verba => [verba.descricao, verba.referencia, verba.provento, verba.desconto])
  return jsonCanonico({ tipo, competencia, liquido, totalProventos, totalDescontos, verbas })
}
