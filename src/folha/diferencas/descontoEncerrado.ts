import { descontoRecorrenteNoMes } from '@/beneficios/perfis/descontosRecorrentes'
import { registrosDe } from '@/beneficios/transporte/valeTransporte'
import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import type { LinhaDaFolhaFechada } from '../folhaFechada'

type Recorrente = NonNullable<Funcionario['descontosRecorrentes']>[number]

const CAMPO = 'descontosRecorrentes'
/** Os que vieram sem id só se conhecem pelo lugar na lista. */
const lerDescontos = (lista: unknown) =>
  registrosDe(lista as Recorrente[]).map((desconto, lugar) => ({ ...desconto, id: desconto.id ?? String(lugar) }))
const comONome = (nome: string) => (desconto: Pick<Recorrente, 'descricao'>) => desconto.descricao === nome
const total = (lista: readonly Pick<Recorrente, 'valorCentavos'>[]) =>
  somaDe(lista, ({ valorCentavos }) => Math.round(valorCentavos))

/**
 * Os descontos de todo mês que a folha levou, e de que a ficha só depois disse, com data, que já tinham acabado ou baixado. O que
 * não coube no líquido também se devolve: a folha seguinte cobra-o.
 */
export function descontoEncerrado(ficha: Funcionario, { r }: Pick<LinhaDaFolhaFechada, 'r'>, mes: Mes): number {
  const agora = lerDescontos(ficha[CAMPO])
  const listasDeAntes = (ficha.anteriores ?? []).flatMap(({ campo, ate, valor }) =>
    campo === CAMPO && ate < ultimoDiaDoMes(mes) ? [lerDescontos(valor)] : [],
  )
  const noMes = (lista: typeof agora) => lista.filter(desconto => descontoRecorrenteNoMes(desconto, mes))
  const nasFerias = (r.ferias?.recibos ?? []).flatMap(({ descontos }) =>
    descontos.flatMap(desconto =>
      // O recibo das férias que tomam o mês inteiro leva os dele, e diz a parcela ao lado do nome.
      desconto.competencia === mes ? { ...desconto, descricao: desconto.descricao.replace(/ \([^()]*\)$/, '') } : [],
    ),
  )
  // Os dos benefícios do perfil têm verba, e acertam-se nos pedidos.
  const levados = [...r.descontosRecorrentes, ...nasFerias].filter(({ verba }) => !verba)
  const nomes = [...new Set(levados.map(({ descricao }) => descricao))]
  const aMais = somaDe(nomes, nome => {
    // Com outro nome, é o mesmo desconto.
    const ids = new Set([...agora, ...listasDeAntes.flat()].filter(comONome(nome)).map(({ id }) => id))
    const pedidoPor = (lista: typeof agora) => total(noMes(lista).filter(({ id }) => ids.has(id)))
    const levou = total(levados.filter(comONome(nome)))
    const devia = pedidoPor(agora)
    const pediam = listasDeAntes.map(pedidoPor)
    if (levou === devia) return 0
    // Levou menos do que alguma lista pedia: o resto não coube. O que sobrou de outros descontos não é deste.
    const pediu = pediam.includes(levou) ? levou : (pediam.findLast(um => um > levou) ?? Math.max(0, ...pediam))
    return Math.max(0, Math.min(levou + r.descontoAdiado, pediu) - devia)
  })
  return Math.max(0, Math.min(aMais, total(levados) + r.descontoAdiado - total(noMes(agora))))
}
