import { enviarAnexoDaDespesa } from '@/data/arquivos/envios'
import { setItem } from '@/data/gravacao/itens'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Notificar } from '@/data/ui/avisos/toasts'
import { levarClassificacaoAsProximas } from '../../recorrentes/acoes'
import { despesaGravar } from '../chamadas'
import type { Lancamento } from './rascunho'

interface Pedido extends Lancamento {
  id: string
  anexo: File | null
  editada?: Despesa
  notificar: Notificar
}

const CLASSIFICACAO = ['categoriaId', 'postoId', 'centroCustoId']

/** Responde o aviso do que gravou. O que falha depois de a conta estar salva avisa à parte, e não a desfaz. */
export async function gravarLancamento({ id, operacoes, modelo, anexo, editada, notificar }: Pedido): Promise<string> {
  const anexoUrl = anexo && (await enviarAnexoDaDespesa(id, anexo))
  await despesaGravar({
    // Se a resposta se perde, quem aperta de novo não lê que outra pessoa a lançou.
    ...(!editada && { chave: id }),
    operacoes: operacoes.map(uma => ({ ...uma, campos: { ...uma.campos, ...(anexoUrl && { anexoUrl }) } })),
    todasOuNenhuma: true,
  })
  const avisar = (frase: string) => () => notificar(frase, 'error')
  if (modelo)
    await setItem('contas_fixas', id, modelo).catch(
      avisar('A despesa foi salva, mas não consegui fazê-la repetir. Cadastre o modelo em "Contas recorrentes".'),
    )
  const { campos } = operacoes[0]!
  if (editada?.contaFixaId && CLASSIFICACAO.some(campo => campo in campos))
    await levarClassificacaoAsProximas(editada.contaFixaId, { ...editada, ...campos }).catch(
      avisar(
        'A despesa foi salva, mas não consegui levar a classificação às próximas. Confira em "Contas recorrentes".',
      ),
    )
  if (editada) return 'Despesa atualizada.'
  return operacoes.length > 1 ? `${operacoes.length} parcelas lançadas.` : 'Despesa lançada.'
}
