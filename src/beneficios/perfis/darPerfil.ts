/*
 * Gives benefit profiles to groups of people and reports how many records were saved. `darPerfis`
 * runs the whole path: it drops empty groups, asks for confirmation, then passes each group to
 * `gravarPerfilNasFichas`, which writes one record at a time and adds the vale flags worked out by
 * `valesDoPerfil`. Calling `gravarPerfilNasFichas` directly skips the confirmation. Failures are
 * gathered as text and do not stop the run.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { lerVersaoAnterior } from '@/data/gravacao/leituraAnterior'
import type { Notificar } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { usuarioAtual } from '@/sessao/atual'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import type { Beneficio } from '../compraDeBeneficio'
import { faltaDizerDosVales } from '../oQueFaltaDizer'
import type { PerfilBeneficio } from '../tipos'
import { type ConfigDasConvencoes, convencaoDaFuncao } from './cobertura'
import { emPessoas } from './grupo'
import { competenciaAtual, nomeDoPerfil, perfilNaCompetencia, type TrocaDePerfil, trocarPerfilDaPessoa } from './perfis'
import { valorDoVale } from './valoresDoPerfil'

/**
 * Being allowed to edit is not enough: the user must also be able to read the whole `funcionarios`
 * collection.
 */
export const podeDarPerfil = (ator: Ator | null): boolean =>
  !!ator && leColecaoInteira('funcionarios', ator) && atorPode(ator, 'editar')

export interface PerfilADar {
  perfil: PerfilBeneficio
  fichas: readonly Funcionario[]
}

interface Entrega extends Pick<TrocaDePerfil, 'origem' | 'postoId'> {
  config: ConfigDasConvencoes
  oQueSeFazia: string
  aoAvancar?: (feitas: number) => void
}

const jaTem =
  ({ id }: PerfilBeneficio) =>
  ({ perfilBeneficioId }: Funcionario): boolean =>
    perfilBeneficioId === id

/** A lista em que se escolheu pode ser de há um bocado: o que um colega entretanto escreveu na ficha é a resposta dela. */
export const continuaSemDizerDosVales = async (ficha: Funcionario): Promise<boolean> =>
  faltaDizerDosVales(ficha, hoje()) &&
  faltaDizerDosVales({ ...ficha, ...(await lerVersaoAnterior('funcionarios', ficha.id)) }, hoje())

/** Com o perfil, quem nunca disse se recebe vales passa a receber os que têm valor; quem disse fica com o que disse. */
async function valesDoPerfil(ficha: Funcionario, perfil: PerfilBeneficio, config: ConfigDasConvencoes) {
  // The second reading happens just when the copy in hand has no answer either. An empty object
  // leaves the flags out of the edit.
  if (!(await continuaSemDizerDosVales(ficha))) return {}
  const doMes = perfilNaCompetencia(perfil, competenciaAtual())
  const daConvencao = convencaoDaFuncao(ficha.cargo ?? '', config, hoje())?.vales ?? []
  // The agreement can only add VR or VA, since `valesDasPoliticas` yields nothing else; VT depends
  // on the profile having a value above zero.
  const temValor = (vale: Beneficio) =>
    valorDoVale(doMes, vale).centavos > 0 || daConvencao.some(previsto => previsto === vale)
  // Spreading `false` adds no key, so a vale without value is left unanswered instead of being
  // recorded as refused.
  return {
    ...(temValor('VT') && { usaVT: true }),
    ...(temValor('VR') && { usaVR: true }),
    ...(temValor('VA') && { usaVA: true }),
  }
}

/** Uma ficha de cada vez: a que falha não segura as outras. */
export async function gravarPerfilNasFichas({ perfil, fichas }: PerfilADar, entrega: Entrega) {
  const { origem = 'lote', postoId, config, oQueSeFazia, aoAvancar } = entrega
  const por = usuarioAtual()?.uid
  const gravadas = new Set<string>()
  const falhas: string[] = []
  for (const ficha of fichas) {
    try {
      // For someone who already has this profile `troca` is `false` and spreads to nothing, so no
      // new change of profile is recorded, though the vale flags can still be filled in.
      const troca = !jaTem(perfil)(ficha) && trocarPerfilDaPessoa(ficha, perfil.id, { origem, postoId, por })
      const vales = await valesDoPerfil(ficha, perfil, config)
      await gravarEdicao('funcionarios', ficha.id, ficha, { ...troca, ...vales })
      gravadas.add(ficha.id)
    } catch (erro) {
      falhas.push(`${ficha.nome || 'Sem nome'}: ${mensagemDeErro(erro, oQueSeFazia)}`)
    }
    // Runs after a success or a failure, so progress counts the records dealt with, not just those
    // saved. With 3 saved and 1 failed it reports 4.
    aoAvancar?.(gravadas.size + falhas.length)
  }
  return { gravadas, falhas }
}

const NOMES_A_VISTA = 12
const FALHAS_A_VISTA = 3

const qualPerfil = (aDar: readonly PerfilADar[]): string =>
  aDar.length === 1 ? `"${nomeDoPerfil(aDar[0]!.perfil)}"` : 'do cargo'

function confirmarEntrega(aDar: readonly PerfilADar[]): Promise<boolean> {
  const fichas = aDar.flatMap(um => um.fichas)
  // With 15 people the message lists 12 names and then "… e mais 3"; with 12 or fewer the extra
  // line is left out.
  const resto = fichas.length - NOMES_A_VISTA
  const perfil = `o perfil ${qualPerfil(aDar)} a ${emPessoas(fichas.length)}`
  return pedirConfirmacao({
    tom: 'info',
    titulo: `Dar ${perfil}?`,
    mensagem: [
      ...fichas.slice(0, NOMES_A_VISTA).map(ficha => `• ${ficha.nome}`),
      ...(resto > 0 ? [`… e mais ${resto}`] : []),
      '',
      `O VT sem rota e o VR/VA delas passam a sair ${aDar.length === 1 ? 'por este perfil' : 'pelo perfil do cargo'} no próximo pedido. Quem já tem perfil não muda.`,
    ].join('\n'),
    detalhes: [
      { rotulo: 'Perfil', valor: aDar.map(um => nomeDoPerfil(um.perfil)).join(', ') },
      {
        rotulo: aDar.some(um => um.fichas.some(jaTem(um.perfil))) ? 'Pessoas' : 'Pessoas sem perfil',
        valor: fichas.length,
      },
    ],
    aviso: 'Cada ficha é gravada na hora e a troca fica no histórico dela.',
    confirmar: aDar.length === 1 ? `Dar o perfil a ${emPessoas(fichas.length)}` : `Dar ${perfil}`,
    cancelar: 'Voltar',
  })
}

/** Verdadeiro quando alguma ficha mudou. */
export async function darPerfis(perfis: readonly PerfilADar[], config: ConfigDasConvencoes, notify: Notificar) {
  const aDar = perfis.filter(({ fichas }) => fichas.length)
  // Cancelling gives the same `false` as having nobody to give a profile to, and nothing has been
  // written by then.
  if (!aDar.length || !(await confirmarEntrega(aDar))) return false
  const feitas: Awaited<ReturnType<typeof gravarPerfilNasFichas>>[] = []
  // The groups are awaited in turn, so writes from two profiles do not overlap.
  for (const um of aDar) feitas.push(await gravarPerfilNasFichas(um, { config, oQueSeFazia: 'gravar' }))
  const falhas = feitas.flatMap(feita => feita.falhas)
  const gravadas = somaDe(feitas, feita => feita.gravadas.size)
  const quais = falhas.slice(0, FALHAS_A_VISTA).join('; ') + (falhas.length > FALHAS_A_VISTA ? '…' : '')
  if (falhas.length) notify(`Perfil dado a ${gravadas} de ${gravadas + falhas.length}. Não gravou: ${quais}`, 'error')
  else notify(`Perfil ${qualPerfil(aDar)} dado a ${gravadas} pessoa(s). Está no histórico de cada ficha.`)
  // A partly failed run still returns true, because some records did change.
  return gravadas > 0
}
