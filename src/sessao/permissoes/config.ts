import type { RegraDaColecao } from '@nuvem/comum/acesso'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { camposMudados } from '@nuvem/comum/mudanca'
import { type Ator, temPapel } from './ator'

type Regra = Pick<RegraDaColecao<Ator>, 'le' | 'escreve'>

/**
 * O que cada sala declara, em `acesso.ts`, dos seus documentos de `config` ("layout") e das suas chaves no documento de
 * outra ("dp.compras"). O que a chave não diz vale como no documento; o que o documento não diz é só do Admin. Uma chave
 * mais funda ("dp.cargos.salarioBaseCentavos") só diz quem lê.
 */
export type RegrasDeConfig = Readonly<Record<string, Partial<Regra>>>

const ehAdmin = (quem: Ator) => temPapel(quem, 'Admin')

export function regraDeConfig(regras: RegrasDeConfig): RegraDaColecao<Ator> {
  const declaradas = new Map(Object.entries(regras))
  const documentos = [...declaradas.keys()].filter(nome => !nome.includes('.'))
  const chaves = [...declaradas].filter(([nome]) => nome.includes('.'))
  const queLe = (quem: Ator) => documentos.filter(id => declaradas.get(id)!.le?.(quem))
  return {
    le: quem => quem.orgId !== '' && (ehAdmin(quem) || queLe(quem).length > 0),
    linhas: quem => (ehAdmin(quem) ? [] : [[CAMPO_ID, 'in', queLe(quem)]]),
    ocultos: quem => chaves.flatMap(([nome, { le }]) => (le && !le(quem) ? [nome.replace('.', '/')] : [])),
    escreve(quem, mudanca, ...outros) {
      const { id, depois } = mudanca
      const doDocumento = declaradas.get(id)?.escreve ?? ehAdmin
      const pode = (chave: string) =>
        (declaradas.get(`${id}.${chave}`)?.escreve ?? doDocumento)(quem, mudanca, ...outros)
      const mudadas = camposMudados(mudanca)
      if (!depois) return doDocumento(quem, mudanca, ...outros) && mudadas.every(pode)
      // Salvar de novo o que já estava lá não é motivo de recusa para quem cuida de alguma das chaves.
      return mudadas.length
        ? mudadas.every(pode)
        : doDocumento(quem, mudanca, ...outros) || Object.keys(depois).some(pode)
    },
  }
}
