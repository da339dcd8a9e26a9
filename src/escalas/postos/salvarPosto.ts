import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import { iguais } from '@nuvem/comum/consulta'
import { hoje } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem, updateItem } from '@/data/gravacao/itens'
import { lerVersaoAnterior } from '@/data/gravacao/leituraAnterior'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import type { Notificar } from '@/data/ui/avisos/toasts'
import type { Contrato } from '@/faturamento/tipos'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro, motivoDoErro } from '@/sessao/erros/frases'
import type { LinhaPrevista, Posto } from '../tipos'
import { abrirPosto, type PostoEmEdicao, postoParaGravar, riscoParaGravar } from './formularioDoPosto'
import { soGanhaConvencao } from './mudancaComData'
import { contratoDoEfetivo, linhasARepartir, type MudancaNoPosto, outrosDoContrato } from './repartirContrato'

export function fraseDaFalha(erro: unknown): string {
  console.error('salvar posto', erro)
  const classe = classeDoErro(erro)
  if (classe === 'not-found') return mensagemDeErro(erro)
  return classe === 'permission-denied'
    ? 'Não salvei: o seu papel não pode gravar este posto (ou algum campo dele). Peça a um administrador.'
    : `Não salvei o posto: ${motivoDoErro(erro)}. Tente de novo.`
}

/** Diz o que fez. `aoCriar` é chamado mesmo quando só o risco falhou: tentar de novo não cria um segundo posto. */
export async function salvarPosto(
  edicao: PostoEmEdicao & { daFolha: boolean; valeDesde?: ValeDesde; previstos?: LinhaPrevista[] },
  id: string | null,
  aoCriar: (id: string) => void,
): Promise<string> {
  const { form, aoAbrir, risco, daFolha, valeDesde, previstos } = edicao
  const posto = postoParaGravar(form, daFolha)
  const gravarRisco = (postoId: string) =>
    gravarEdicao('postos_risco', postoId, { ...risco }, riscoParaGravar(edicao, hoje()), { criar: true })
  async function gravarPosto(postoId: string) {
    const antes = postoParaGravar(aoAbrir, daFolha)
    const guardado = await lerVersaoAnterior('postos', postoId)
    // Ao posto que só tem o endereço falta a cidade, ainda que ninguém tenha mexido nela.
    if (!guardado?.uf) antes.uf = null
    if (!guardado?.municipio) antes.municipio = null
    const { convencoes, ...outros } = posto
    const partes = soGanhaConvencao(aoAbrir, form)
      ? [
          { convencoes, valeDesde: SEMPRE },
          { ...outros, valeDesde },
        ]
      : [{ ...posto, valeDesde }]
    const ler = (guardado: Posto) => postoParaGravar(abrirPosto(guardado), daFolha)
    await Promise.all(partes.map(parte => gravarEdicao('postos', postoId, antes, parte, { ler })))
  }
  if (id) {
    await Promise.all([gravarPosto(id), gravarRisco(id)])
    return 'Posto atualizado!'
  }
  let doRisco: Promise<unknown> | undefined
  aoCriar(
    await addItem('postos', { ...posto, ...(previstos && { previstos }) }, novo => {
      doRisco = gravarRisco(novo)
      // Recusado o posto, o risco cai com ele, e o erro que se conta é o do posto.
      doRisco.catch(() => {})
    }),
  )
  await doRisco
  return 'Posto criado!'
}

export const linhaPrevista = (linha: LinhaPrevista): LinhaPrevista => ({
  ...linha,
  escala: linha.escala ?? '',
  horaInicio: linha.horaInicio ?? '',
  horaFim: linha.horaFim ?? '',
  horario: linha.horario ?? '',
})

/** O único posto de um contrato nasce a esperar tudo o que ele comprou; com outros, alguém tem de dizer quem fica em cada um. */
export function previstosAoCriar(
  contratoId: string,
  contratos: readonly Contrato[],
  postos: readonly Posto[],
): LinhaPrevista[] | undefined {
  const contrato = contratos.find(({ id, status }) => id === contratoId && status === 'Ativo')
  return outrosDoContrato(postos, contratoId).length ? undefined : contrato?.funcoes?.map(linhaPrevista)
}

const puxados = ({ numero }: Contrato) => `Previstos puxados do contrato ${numero}.`

/** O posto fica com tudo o que o contrato comprou: é o único dele. */
export async function puxarPrevistosDoContrato(posto: Posto, contratos: readonly Contrato[], notify: Notificar) {
  const contrato = contratoDoEfetivo(posto, contratos)
  if (!contrato)
    return notify(
      'Nenhum contrato ativo deste cliente tem funções cadastradas. Preencha em Contratos → Parâmetros da operação.',
      'error',
    )
  try {
    await updateItem('postos', posto.id, { previstos: contrato.funcoes!.map(linhaPrevista), contratoId: contrato.id })
    notify(puxados(contrato))
  } catch {
    notify('Não consegui salvar os previstos.', 'error')
  }
}

/** O posto já esperava outra gente: os dias que passaram medem-se pela de então, e é preciso dizer desde quando mudou. */
export function esperavaOutros({ previstos = [] }: Posto, { funcoes = [] }: Contrato): boolean {
  const [eram, sao] = [previstos, funcoes].map(linhas => linhasARepartir(linhas.map(linhaPrevista)))
  return previstos.length > 0 && !iguais(eram, sao)
}

/** O posto e os outros do contrato que com isso mudam, todos juntos ou nenhum. */
export async function gravarReparticao(
  contrato: Contrato,
  posto: Posto,
  previstos: readonly LinhaPrevista[],
  mudam: readonly Pick<MudancaNoPosto, 'antes' | 'previstos'>[],
  valeDesde: ValeDesde,
): Promise<string> {
  const { id, contratoId } = posto
  await gravarEmLote([
    {
      name: 'postos',
      id,
      aoAbrir: { previstos: posto.previstos, contratoId },
      data: { previstos, contratoId: contrato.id, valeDesde },
    },
    ...mudam.map(
      ({ antes, previstos }): ItemDoLote<'postos'> => ({
        name: 'postos',
        id: antes.id,
        aoAbrir: { previstos: antes.previstos },
        data: { previstos, valeDesde },
      }),
    ),
  ])
  return puxados(contrato)
}
