/*
 * Converts imported payslips into the same items the system's own closings produce, then merges
 * both lists. `itensImportados` completes each document with the company's branding and the
 * person's card and post; `juntarComImportados` drops the imports that the system already covers.
 */
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { normalizarTexto } from '@/data/texto/basico'
import type { TipoDeDocumentoDePagamento } from '../documento'
import type { ContrachequeImportado } from '../importacao/tipos'
import { type ItemDaCentral, idDoItem, itemConferido, peloNome } from './itemDaCentral'

interface Pedido {
  importados: readonly ContrachequeImportado[]
  tipo: TipoDeDocumentoDePagamento
  empresas: readonly Empresa[]
  fichas: readonly Funcionario[]
  postos: readonly { id: string; nome?: string }[]
}

export function itensImportados({ importados, tipo, empresas, fichas, postos }: Pedido): ItemDaCentral[] {
  const empresaPorId = mapaPorId(empresas)
  const fichaPorId = mapaPorId(fichas)
  const postoPorId = mapaPorId(postos)
  // The type is filtered here but the month isn't: the caller must pass only imports of the wanted
  // period.
  const vigentes = importados.filter(importado => !importado.retirado && importado.documento && importado.tipo === tipo)
  return peloNome(
    vigentes.map(({ funcionarioId, empresaId, documento, importacaoId }) => {
      const empresa = empresaPorId.get(empresaId)
      const ficha = fichaPorId.get(funcionarioId) ?? null
      const posto = postoPorId.get(ficha?.postoId ?? '')
      // O arquivo diz onde a pessoa estava; a ficha, onde está.
      const { departamento } = documento.pessoa
      // No department in the file counts as agreement. If the file says "Portaria Norte" and the
      // card's post is "Portaria Sul", the name shown is the file's and `postoId` stays null, so
      // the row isn't tied to the wrong post.
      const noPosto = !departamento || normalizarTexto(departamento) === normalizarTexto(posto?.nome)
      const marca = { logo: empresa?.logoDataUrl || null, cor: empresa?.cor || documento.empresa.cor }
      return itemConferido({
        funcionarioId,
        empresaId,
        ficha,
        fechamentoId: importacaoId,
        postoId: (noPosto && posto?.id) || null,
        chave: `imp|${funcionarioId}|${empresaId}`,
        postoNome: departamento || posto?.nome || '',
        contracheque: { ...documento, origem: 'importado', empresa: { ...documento.empresa, ...marca } },
      })
    }),
  )
}

/** Quem tem os dois aparece uma vez, com o do fechamento do sistema. */
export function juntarComImportados(proprios: readonly ItemDaCentral[], importados: readonly ItemDaCentral[]) {
  const ids = new Set(proprios.map(idDoItem))
  const entram = importados.filter(item => !ids.has(idDoItem(item)))
  // `sobrepostos` counts the imports left out: 10 imported with 7 let in gives 3.
  return { itens: [...proprios, ...entram], sobrepostos: importados.length - entram.length }
}
