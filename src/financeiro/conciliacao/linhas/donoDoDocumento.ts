import { agruparPor } from '@/data/empresa/agruparPor'
import { limparDocumento, raizDoDocumento } from '@/data/texto/documento'
import { nomeAparece } from './memo'
import type { SobreOTitulo } from './razoes'
import type { LinhaLida } from './tipos'

export interface Cadastrado {
  nome: string
  documento?: string
  clienteId?: string
}

export type PorDocumento = ReadonlyMap<string, readonly Cadastrado[]>

export const porDocumento = (cadastrados: readonly Cadastrado[]): PorDocumento =>
  agruparPor(
    cadastrados.filter(({ documento }) => limparDocumento(documento)),
    ({ documento }) => raizDoDocumento(documento),
  )

type ComDocumento = Pick<LinhaLida, 'documentoDigitos' | 'funcionario'>

export const donosDoDocumento = (
  { documentoDigitos, funcionario }: ComDocumento,
  cadastrados: PorDocumento,
): readonly Cadastrado[] => [
  ...((documentoDigitos && cadastrados.get(raizDoDocumento(documentoDigitos))) || []),
  ...(funcionario ? [{ nome: funcionario.nome }] : []),
]

/**
 * Se a linha traz o documento de outra pessoa do cadastro, e não o do dono do título. O de quem não se conhece nada diz: há
 * quem pague por um cliente.
 */
export function ehDinheiroDeOutro(linha: ComDocumento, dono: SobreOTitulo, cadastrados: PorDocumento): boolean {
  const daLinha = donosDoDocumento(linha, cadastrados)
  if (!daLinha.length) return false
  if (limparDocumento(dono.documento))
    return raizDoDocumento(dono.documento) !== raizDoDocumento(linha.documentoDigitos)
  const { nome } = dono
  return !!nome && !daLinha.some(um => nomeAparece(um.nome, nome) || nomeAparece(nome, um.nome))
}
