import type { Dia } from '@/data/calendario/dias'
import type { Instrumento, VersaoDoInstrumento } from '../instrumentos'
import { type Biblioteca, daBiblioteca } from './biblioteca'
import type { EnquadramentoNaData } from './tipos'

const percentualDe = ({ clausulas }: VersaoDoInstrumento) => clausulas?.reajuste?.percentual ?? null

const anteriorA = ({ versoes = [] }: Instrumento, { vigenteDe }: VersaoDoInstrumento) =>
  versoes
    .filter(({ situacao, vigenteAte }) => situacao === 'ativa' && vigenteAte < vigenteDe)
    .sort((a, b) => b.vigenteAte.localeCompare(a.vigenteAte))[0]

/**
 * A versão nova nasce com a tabela da anterior, e com o reajuste em branco. Enquanto ninguém os troca, os salários de antes parecem
 * certos: o piso com que se comparam também é o de antes. Um reajuste de 0% diz que não houve nenhum.
 */
export function ficouComOsPisosDeAntes(
  instrumento: Instrumento,
  versao: VersaoDoInstrumento,
  convencoes: Biblioteca,
): boolean {
  if (percentualDe(versao) !== null) return false
  const tabela = daBiblioteca(convencoes, versao.clausulas?.bibliotecaConvencaoId)
  if (tabela) return (tabela.pisoValeAte || tabela.vigenteAte || versao.vigenteDe) < versao.vigenteDe
  const anterior = anteriorA(instrumento, versao)
  return !!anterior && percentualDe(anterior) !== null
}

/** O começo da versão que rege a pessoa, no acordo ou na convenção dele, quando ela ficou com os pisos de antes. */
export function desdeQuandoOsPisosSaoDeAntes(r: EnquadramentoNaData | undefined, convencoes: Biblioteca): Dia | null {
  if (!r?.instrumento || !r.versao) return null
  const emVigor = [
    { instrumento: r.instrumento, versao: r.versao },
    ...(r.acordosSomados ?? []),
    ...(r.convencaoDeBase ? [r.convencaoDeBase] : []),
  ]
  return (
    emVigor.find(({ instrumento, versao }) => ficouComOsPisosDeAntes(instrumento, versao, convencoes))?.versao
      .vigenteDe ?? null
  )
}
