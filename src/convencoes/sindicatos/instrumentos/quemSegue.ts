import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import type { Instrumento } from '../../instrumentos'

type QuemSegue = Partial<Pick<Instrumento, 'empresaIds' | 'anexos' | 'postosQueEscolheram'>>

export const MUDA_QUEM_SEGUE = {
  titulo: 'Muda quem segue a convenção',
  mensagem: 'A folha e os benefícios contam cada mês pela convenção que a empresa ou o posto seguia nele.',
  confirmar: 'Gravar',
}

const PREPONDERANTE = 'preponderante:'
export const ANEXOU = 'anexou:'
export const ESCOLHEU = 'escolheu:'

export const quemSegue = ({ empresaIds, anexos, postosQueEscolheram }: QuemSegue): string[] => [
  ...(empresaIds ?? []).map(id => `assinou:${id}`),
  ...(anexos ?? []).map(({ empresaId }) => ANEXOU + empresaId),
  ...(anexos ?? []).flatMap(({ empresaId, preponderante }) => (preponderante ? PREPONDERANTE + empresaId : [])),
  ...(postosQueEscolheram ?? []).map(id => ESCOLHEU + id),
]

/** Também quem já o deixou. */
export const quemJaSeguiu = (instrumento: Instrumento): string[] => [
  ...quemSegue(instrumento),
  ...(instrumento.anteriores ?? []).flatMap(({ campo, valor }) => quemSegue({ [campo]: valor })),
]

/**
 * O que empresas e postos seguiam e deixam de seguir com a mudança, pelo nome. Vazio: ninguém sai, e quem entra não seguia nenhum
 * outro da categoria, e por isso diz como sempre foi.
 */
export function oQueSeguiam(antes: Instrumento, mudanca: QuemSegue, todos: readonly Instrumento[]): string {
  const eram = quemSegue(antes)
  const sao = quemSegue({ ...antes, ...mudanca })
  const entram = sao.filter(um => !eram.includes(um))
  const mesmaCategoria = ({ categoria }: Instrumento) => chaveDoNome(categoria) === chaveDoNome(antes.categoria)
  const deixados = todos.filter(outro => {
    const dele = quemJaSeguiu(outro)
    // A atividade preponderante é uma só na empresa, qualquer que seja a categoria.
    return entram.some(um => dele.includes(um) && (mesmaCategoria(outro) || um.startsWith(PREPONDERANTE)))
  })
  const sai = eram.some(um => !sao.includes(um))
  return [...new Set([...(sai ? [antes] : []), ...deixados].map(({ nome }) => nome))].join(', ')
}
