import type { Dia } from '@/data/calendario/dias'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { somaDoCampo } from '../emitir/totais'
import type { Fatura } from '../tipos'
import { patchDaCompensacao, patchDaCompensacaoDesfeita, type QuemDesfaz } from './marcaDeCompensado'
import type { CreditoComFatura } from './useCreditos'

/** Só a marca: a retenção que um colega corrigiu entretanto fica como ele a deixou. */
const gravarAMarca = (fatura: Fatura, comAMarca: Partial<Fatura>): Promise<void> =>
  gravarEdicao('faturas', fatura.id, fatura, comAMarca)

export const desfazerCompensacao = async (fatura: Fatura, quem: QuemDesfaz): Promise<void> =>
  gravarAMarca(fatura, patchDaCompensacaoDesfeita(fatura, quem))

/** Um de cada vez: a falha de um não desfaz os já gravados. `restam` são as faturas a tentar de novo. */
export async function compensarCreditos(
  marcados: readonly CreditoComFatura[],
  hoje: Dia,
): Promise<{ ok: boolean; texto: string; restam: string[] }> {
  const disponiveis = marcados.filter(({ estado }) => estado === 'disponivel')
  if (!disponiveis.length) return { ok: false, texto: 'Marque ao menos um crédito disponível.', restam: [] }
  const falhas = new Map<string, string>()
  for (const { fatura, clienteNome, competencia = '' } of disponiveis) {
    try {
      await gravarAMarca(fatura, patchDaCompensacao(fatura, hoje))
    } catch (erro) {
      falhas.set(fatura.id, `${clienteNome} ${competencia}: ${(erro as Error).message || 'falhou'}`)
    }
  }
  const [primeira] = falhas.values()
  const gravados = disponiveis.length - falhas.size
  const texto = primeira
    ? `${gravados} gravado(s); ${falhas.size} não: ${primeira}`
    : `${gravados} crédito(s) · ${formatarCentavos(somaDoCampo(disponiveis, 'valorCentavos'))} marcados como compensados.`
  return { ok: !primeira, texto, restam: [...falhas.keys()] }
}
