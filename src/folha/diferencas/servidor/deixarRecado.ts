import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { CamposDe } from '@nuvem/comum/colecoes'
import type { LinhaGuardada } from '@nuvem/comum/linhas'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { FOLHA_COM_LINHAS, type LinhaDaFolhaFechada } from '../../folhaFechada'
import { idDoRecado } from '../recados'
import type { RecadoDoMesFechado } from '../tipos'

type Recado = Required<Pick<RecadoDoMesFechado, 'competencia' | 'funcionarioId' | 'ultimaMudancaEm'>>

const caminhoDoRecado = (
  ambiente: string,
  { competencia, funcionarioId }: Pick<Recado, 'competencia' | 'funcionarioId'>,
) => `${caminhoDaColecao(ambiente, 'recados_do_mes_fechado')}/${idDoRecado(competencia, funcionarioId)}`

/** Um acerto cala o recado que havia: o que ele não leva continua por lembrar, até uma revisão ver que já não se deve. */
export function lembrarDoQueFicou(
  t: Transacao,
  ambiente: string,
  { acertadoEm, ...quem }: Pick<Recado, 'competencia' | 'funcionarioId'> & { acertadoEm: string },
): void {
  const em = new Date(Date.parse(acertadoEm) + 1).toISOString()
  t.mesclar(caminhoDoRecado(ambiente, quem), {
    ...quem,
    ultimaMudancaEm: em,
    daRevisao: { em, antes: '' },
  } satisfies CamposDe<'recados_do_mes_fechado'>)
}

interface PagamentoDesfeito {
  funcionarioId: string
  mesDoPagamento: Mes
  /** Como a folha o chama. */
  origem: string
  em: Date
}

/** A folha paga no mesmo mês que ele contou-o no imposto dela: desfeito, o DP fica sabendo que há o que acertar. */
export async function recadoEmQuemSomou(
  banco: Banco,
  ambiente: string,
  { funcionarioId, mesDoPagamento, origem, em }: PagamentoDesfeito,
): Promise<void> {
  const linhas = await banco.buscar<LinhaGuardada<LinhaDaFolhaFechada> & { competencia: Mes }>(
    caminhoDaColecao(ambiente, FOLHA_COM_LINHAS.linhas),
    {
      filtros: [
        ['funcionarioId', '==', funcionarioId],
        ['competencia', 'in', [mesAnterior(mesDoPagamento), mesDoPagamento]],
      ],
    },
  )
  for (const { competencia, linha } of linhas)
    if (linha.r.outrosPagamentos?.some(pagamento => pagamento.origem === origem))
      await deixarRecado(banco, ambiente, { competencia, funcionarioId, ultimaMudancaEm: em.toISOString() })
}

/** A hora só anda para a frente: repetido, um disparo não traz de volta quem o DP já reviu. */
export function deixarRecado(banco: Banco, ambiente: string, recado: Recado): Promise<void> {
  const caminho = caminhoDoRecado(ambiente, recado)
  return banco.transacao(async t => {
    const guardado = await t.ler<RecadoDoMesFechado>(caminho)
    if ((guardado?.ultimaMudancaEm ?? '') < recado.ultimaMudancaEm) t.mesclar(caminho, recado)
  })
}

/** O que a revisão do mês inteiro diz de alguém. Desfeito o que mudou, o recado dela sai, e fica o que já havia. */
export function recadoDaRevisao(banco: Banco, ambiente: string, recado: Recado, haOQueAcertar: boolean): Promise<void> {
  const { ultimaMudancaEm: em, ...quem } = recado
  const caminho = caminhoDoRecado(ambiente, quem)
  return banco.transacao(async t => {
    const { ultimaMudancaEm = '', daRevisao } = (await t.ler<RecadoDoMesFechado>(caminho)) ?? {}
    const eDela = !!daRevisao && daRevisao.em === ultimaMudancaEm
    const antes = eDela ? daRevisao.antes : ultimaMudancaEm
    if (!haOQueAcertar && eDela)
      t.mesclar(caminho, { ultimaMudancaEm: antes } satisfies CamposDe<'recados_do_mes_fechado'>)
    if (haOQueAcertar && ultimaMudancaEm < em)
      t.mesclar(caminho, { ...recado, daRevisao: { em, antes } } satisfies CamposDe<'recados_do_mes_fechado'>)
  })
}
