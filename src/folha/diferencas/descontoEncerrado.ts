import { descontoRecorrenteNoMes } from '@/beneficios/perfis/descontosRecorrentes'
import { outrosBeneficiosDoMes, verbasDoQueAcabou } from '@/beneficios/perfis/outrosBeneficios'
import { perfilEfetivo } from '@/beneficios/perfis/perfis'
import { registrosDe } from '@/beneficios/transporte/valeTransporte'
import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import type { ContextoDaFolha } from '../calculo/contexto'
import { descontosPedidos } from '../calculo/resultado'
import type { DescontoRecorrente, ResultadoDaFolha } from '../calculo/tipos'
import type { DescontoNasFerias } from '../ferias/recibo'
import type { LinhaDaFolhaFechada } from '../folhaFechada'

type Recorrente = NonNullable<Funcionario['descontosRecorrentes']>[number]

type DescontoDoPerfil = Pick<DescontoRecorrente, 'descricao' | 'valorCentavos' | 'verba'>

const CAMPO = 'descontosRecorrentes'
/** Os que vieram sem id só se conhecem pelo lugar na lista. */
const lerDescontos = (lista: unknown) =>
  registrosDe(lista as Recorrente[]).map((desconto, lugar) => ({ ...desconto, id: desconto.id ?? String(lugar) }))
const comONome = (nome: string) => (desconto: Pick<Recorrente, 'descricao'>) => desconto.descricao === nome
const total = (lista: readonly Pick<Recorrente, 'valorCentavos'>[]) =>
  somaDe(lista, ({ valorCentavos }) => Math.round(valorCentavos))

/** O recibo das férias que tomam o mês inteiro leva os descontos dele, e diz a parcela ao lado do nome. */
const doReciboNoMes = (descontos: readonly DescontoNasFerias[] = [], mes: Mes) =>
  descontos
    .filter(({ competencia }) => competencia === mes)
    .map(desconto => ({ ...desconto, descricao: desconto.descricao.replace(/ \([^()]*\)$/, '') }))

/**
 * Os descontos de todo mês que a folha pediu, e de que a ficha só depois disse, com data, que já tinham acabado ou baixado. O que
 * não coube no líquido também se devolve: a folha seguinte cobra-o.
 */
export function descontoEncerrado(ficha: Funcionario, { r }: Pick<LinhaDaFolhaFechada, 'r'>, mes: Mes): number {
  const agora = lerDescontos(ficha[CAMPO])
  const listasDeAntes = (ficha.anteriores ?? []).flatMap(({ campo, ate, valor }) =>
    campo === CAMPO && ate < ultimoDiaDoMes(mes) ? [lerDescontos(valor)] : [],
  )
  const noMes = (lista: typeof agora) => lista.filter(desconto => descontoRecorrenteNoMes(desconto, mes))
  const recibos = r.ferias?.recibos ?? []
  // Os dos benefícios do perfil têm verba, e acabam com a adesão, e não com o desconto.
  const daFicha = (...listas: (DescontoRecorrente | DescontoNasFerias)[][]) =>
    listas.flat().filter(({ verba }) => !verba)
  const levados = daFicha(r.descontosRecorrentes, ...recibos.map(({ descontos }) => doReciboNoMes(descontos, mes)))
  const adiados = daFicha(
    r.descontosQueNaoCouberam ?? [],
    ...recibos.map(({ descontosQueNaoCouberam }) => doReciboNoMes(descontosQueNaoCouberam, mes)),
  )
  // As folhas mais antigas só dizem quanto não coube ao todo, e não de que descontos.
  const sabeSe = !r.descontoAdiado || !!r.descontosQueNaoCouberam
  const nomes = [...new Set([...levados, ...adiados].map(({ descricao }) => descricao))]
  const aMais = somaDe(nomes, nome => {
    // Com outro nome, é o mesmo desconto.
    const ids = new Set([...agora, ...listasDeAntes.flat()].filter(comONome(nome)).map(({ id }) => id))
    const pedidoPor = (lista: typeof agora) => total(noMes(lista).filter(({ id }) => ids.has(id)))
    const levou = total(levados.filter(comONome(nome)))
    const devia = pedidoPor(agora)
    const pediam = listasDeAntes.map(pedidoPor)
    const maior = Math.max(0, ...pediam)
    if (sabeSe) return Math.max(0, Math.min(levou + total(adiados.filter(comONome(nome))), maior) - devia)
    if (levou <= devia) return 0
    // Levou menos do que alguma lista pedia: o resto não coube. O que sobrou de outros descontos não é deste.
    const pediu = pediam.includes(levou) ? levou : (pediam.findLast(um => um > levou) ?? maior)
    return Math.max(0, Math.min(levou + r.descontoAdiado, pediu) - devia)
  })
  const pediuAoTodo = total(levados) + (sabeSe ? total(adiados) : r.descontoAdiado)
  return Math.max(0, Math.min(aMais, pediuAoTodo - total(noMes(agora))))
}

/**
 * O que se descontou, na folha ou no recibo das férias, por um benefício do perfil que já tinha acabado, menos o que hoje se deve pelo
 * que lhe tomou o lugar. O que continua, e só mudou de preço, não se devolve: ninguém disse que acabou.
 */
export function planosAMais(
  { config, competencia, empresaDe }: Pick<ContextoDaFolha, 'config' | 'competencia' | 'empresaDe'>,
  ficha: Funcionario,
  paga: ResultadoDaFolha,
  agora: ResultadoDaFolha,
): number {
  const perfil = perfilEfetivo(config.perfis, ficha, competencia)
  const acabaram = verbasDoQueAcabou(ficha, perfil, competencia)
  if (!acabaram.size) return 0
  const { descontos: devidos } = outrosBeneficiosDoMes({
    perfil,
    func: ficha,
    competencia,
    avosOuDiasDeVinculo: agora.avosDeVinculo,
    empresaNoPat: config.patPorEmpresa?.[empresaDe(ficha)] === true,
  })
  // Das férias vale o recibo de hoje: o que a folha ainda estimava pode ter saído já sem o plano.
  const dosRecibos = (agora.ferias?.recibos ?? []).flatMap(({ descontos, descontosQueNaoCouberam = [] }) =>
    doReciboNoMes([...descontos, ...descontosQueNaoCouberam], competencia),
  )
  const levados = [...descontosPedidos(paga), ...dosRecibos]
  const soEm = (lista: readonly DescontoDoPerfil[], outra: readonly DescontoDoPerfil[]) =>
    total(lista.filter(({ verba, descricao }) => verba && acabaram.has(verba) && !outra.some(comONome(descricao))))
  return Math.max(0, soEm(levados, devidos) - soEm(devidos, levados))
}
