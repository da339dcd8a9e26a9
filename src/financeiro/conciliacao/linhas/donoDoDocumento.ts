import { agruparPor } from '@/data/empresa/agruparPor'
import { palavras } from '@/data/texto/basico'
import { limparDocumento, raizDoDocumento } from '@/data/texto/documento'
import { nomeAparece, palavrasQueDistinguem } from './memo'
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

/** Prepara uma vez os donos, e devolve quem acha os títulos de quem a linha nomeia: pelo documento ou, sem ele, pelo nome. */
export function titulosDeQuemALinhaNomeia(titulos: () => readonly { id: string; dono: SobreOTitulo }[]) {
  const preparar = () => ({
    peloDocumento: agruparPor(titulos(), ({ dono }) => raizDoDocumento(dono.documento)),
    peloNome: agruparPor(titulos(), ({ dono }) => palavrasQueDistinguem(dono.nome ?? '')[0]),
  })
  let preparados: ReturnType<typeof preparar> | undefined
  return ({ documentoDigitos, memo }: Pick<LinhaLida, 'documentoDigitos' | 'memo'>): ReadonlySet<string> => {
    preparados ??= preparar()
    const { peloDocumento, peloNome } = preparados
    const doNome = () =>
      [...new Set(palavras(memo))]
        .flatMap(palavra => peloNome.get(palavra) ?? [])
        .filter(({ dono }) => nomeAparece(dono.nome!, memo))
    const achados = (documentoDigitos && peloDocumento.get(raizDoDocumento(documentoDigitos))) || doNome()
    return new Set(achados.map(({ id }) => id))
  }
}
