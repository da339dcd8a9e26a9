import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { montadorDoContexto } from '@/folha/calculo/contexto'
import { type Acerto, devolvidoNoutroMes } from '@/folha/diferencas/acertos'
import { diferencasDaLinha } from '@/folha/diferencas/mudancasDepoisDoPagamento'
import { linhaDaPessoa } from '@/folha/folhaFechada'
import type { LeituraDoAcerto } from '../apurarAcerto'
import { acertosDe, mesesPorAcertar, type Saida } from '../esperasDaConfirmacao'
import { folhasDaPessoa, type RegistrosDoAcerto } from '../registrosDoAcerto'
import { lerAcerto } from './lerAcerto'

/** Refeito como na Pré-folha, o mês pago não tem nada a lançar nem a mostrar desta pessoa. */
function nadaMudou(
  { registros, ponto, biblioteca }: LeituraDoAcerto,
  { id }: Saida['func'],
  { competencia, hoje }: { competencia: Mes; hoje: Saida['hoje'] },
  acertos: readonly Acerto[] | undefined,
  baseLegal: BaseParaCalculo,
): boolean {
  // As outras empresas fecharam o mesmo mês sem ela.
  const paga = folhasDaPessoa(registros).find(
    folha => folha.competencia === competencia && !folha.reabertaEm && linhaDaPessoa(folha, id),
  )
  const linha = linhaDaPessoa(paga, id)
  if (!paga || !linha) return false
  const pedido = { competencia, empresaId: null, hoje }
  const contexto = montadorDoContexto()(pedido, { ...registros, biblioteca }, ponto, baseLegal)
  const { todosOsLancamentos: lancamentos } = registros
  const doAno = lancamentos.filter(({ referencia }) => referencia?.startsWith(competencia.slice(0, 4)))
  const devolvido = devolvidoNoutroMes(doAno, competencia).get(id)
  const { propostas, outras, saiuDaConta } = diferencasDaLinha(contexto, paga, linha, acertos, devolvido)
  return !propostas.length && !outras.length && !saiuDaConta
}

/** Dos meses pagos que mudaram depois, os que não deixaram diferença: nada há neles que a saída espere. */
export async function lerSemDiferenca(
  de: Banco | Transacao,
  raiz: string,
  registros: RegistrosDoAcerto,
  { func, desligamento, hoje }: Saida,
  baseLegal: BaseParaCalculo,
): Promise<Mes[]> {
  const semDiferenca: Mes[] = []
  for (const mes of mesesPorAcertar(registros, func, desligamento)) {
    const leitura = await lerAcerto(de, raiz, func.id, ultimoDiaDoMes(mes))
    try {
      if (nadaMudou(leitura, func, { competencia: mes, hoje }, acertosDe(registros, func, mes), baseLegal))
        semDiferenca.push(mes)
    } catch {
      // O mês que não se consegue refazer confere-se na Pré-folha, que diz porquê.
    }
  }
  return semDiferenca
}
