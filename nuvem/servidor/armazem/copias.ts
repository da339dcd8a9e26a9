import { caminhoDaColecao, colecaoDoDocumento, idDoCaminho, lugarDaColecao } from '../../comum/caminhos'
import type { Escrita } from '../../comum/escrita'
import type { DadosCrus } from '../../comum/valores'
import type { Banco } from '../banco'
import { fazerPelaNota } from './fazerPelaNota'
import { comOutraGravacao, conferirSo } from './outraGravacao'
import type { Armazem } from './porta'

export interface Copia {
  de: string
  para: string
  campos: readonly string[]
}

export const soOsCampos = (dados: object, campos: readonly string[]): DadosCrus =>
  Object.fromEntries(Object.entries(dados).filter(([campo]) => campos.includes(campo)))

/** O que a escrita de um documento muda na cópia dele; nada, quando não toca em campo copiado. */
function naCopia(escrita: Escrita, { para, campos }: Copia): Escrita[] {
  const { ambiente } = lugarDaColecao(colecaoDoDocumento(escrita.caminho))
  const caminho = `${caminhoDaColecao(ambiente, para)}/${idDoCaminho(escrita.caminho)}`
  if (escrita.op === 'apagar') return [{ op: 'apagar', caminho }]
  const dados = soOsCampos(escrita.dados, campos)
  const inteira = escrita.op === 'gravar' || escrita.op === 'criar'
  if (!inteira && !Object.keys(dados).length) return []
  return [{ op: inteira ? 'gravar' : 'mesclar', caminho, dados }]
}

/**
 * O mesmo armazém, em que as cópias declaradas mudam no mesmo commit que os originais: não há instante em que uma
 * ficha exista sem a sua linha no quadro, nem rotina que possa ficar para trás.
 */
export function comCopias(armazem: Armazem, copias: readonly Copia[]): Armazem {
  const copiar = (escrita: Escrita): Escrita[] => {
    const { colecao } = lugarDaColecao(colecaoDoDocumento(escrita.caminho))
    return copias.filter(({ de }) => de === colecao).flatMap(copia => naCopia(escrita, copia))
  }
  return comOutraGravacao(armazem, (gravacao, opcoes) => {
    const copiadas = gravacao.escritas.flatMap(copiar)
    if (!copiadas.length) return armazem.gravar(gravacao, opcoes)
    return armazem.gravar(
      { ...gravacao, escritas: [...gravacao.escritas, ...copiadas] },
      {
        ...opcoes,
        // Quem grava a ficha não precisa de poder gravar o quadro; quem pede para gravar o quadro, sim.
        conferir: conferirSo(gravacao, opcoes),
      },
    )
  })
}

/** Uma cópia nova, ou que ganhou campos, é feita de novo antes de o servidor atender alguém. */
export async function refazerCopias(banco: Banco, copias: readonly Copia[]): Promise<void> {
  for (const { de, para, campos } of copias) {
    await fazerPelaNota(banco, `copias/${para}`, { campos }, async () => {
      for await (const ambientes of banco.paginas('orgs'))
        for (const { id: ambiente } of ambientes) {
          const colecao = caminhoDaColecao(ambiente, para)
          const existem = new Set<string>()
          for await (const originais of banco.paginas(caminhoDaColecao(ambiente, de))) {
            const lote = banco.lote()
            for (const original of originais) {
              existem.add(original.id)
              lote.gravar(`${colecao}/${original.id}`, soOsCampos(original, campos))
            }
            await banco.escrever(lote)
          }
          // O original pode ter sido apagado enquanto ninguém mantinha a cópia.
          for await (const copiados of banco.paginas(colecao)) {
            const lote = banco.lote()
            for (const { id } of copiados) if (!existem.has(id)) lote.apagar(`${colecao}/${id}`)
            await banco.escrever(lote)
          }
        }
    })
  }
}
