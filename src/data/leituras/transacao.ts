import type { Banco, ReferenciaDoDocumento } from '@nuvem/cliente/referencias'
import { type OpcoesDaTransacao, type Transacao, transacao } from '@nuvem/cliente/transacao'
import { contarExclusoes, contarGravacoes, contarLeituras } from '../medicao/lote'
import { tamanhoEstimado } from '../medicao/medidor'

interface Contagem {
  gravacoes: number
  exclusoes: number
}

async function lerContando(real: Transacao, ref: ReferenciaDoDocumento) {
  const lido = await real.get(ref)
  try {
    contarLeituras(1, ref.colecao.id, tamanhoEstimado([lido]))
  } catch (erro) {
    console.warn('[medição] leitura da transação não contada', erro)
  }
  return lido
}

function medida(real: Transacao, contagem: Contagem): Transacao {
  const contando =
    <A extends unknown[]>(qual: keyof Contagem, fazer: (...argumentos: A) => unknown) =>
    (...argumentos: A) => {
      contagem[qual]++
      fazer.apply(real, argumentos)
      return mesma
    }
  const trocados: Partial<Record<string | symbol, unknown>> = {
    get: (ref: ReferenciaDoDocumento) => lerContando(real, ref),
    set: contando('gravacoes', real.set),
    update: contando('gravacoes', real.update),
    delete: contando('exclusoes', real.delete),
  }
  const mesma: Transacao = new Proxy(real, {
    get(alvo, membro) {
      if (membro in trocados) return trocados[membro]
      const valor: unknown = Reflect.get(alvo, membro)
      return typeof valor === 'function' ? valor.bind(alvo) : valor
    },
  })
  return mesma
}

/** A transação do banco, contando o que leu em cada tentativa e o que gravou na que valeu. */
export async function transacaoMedida<T>(
  banco: Banco,
  corpo: (transacao: Transacao) => Promise<T>,
  opcoes?: OpcoesDaTransacao,
): Promise<T> {
  let contagem: Contagem = { gravacoes: 0, exclusoes: 0 }
  const resultado = await transacao(
    banco,
    real => {
      contagem = { gravacoes: 0, exclusoes: 0 }
      return corpo(medida(real, contagem))
    },
    opcoes,
  )
  if (contagem.gravacoes) contarGravacoes(contagem.gravacoes)
  if (contagem.exclusoes) contarExclusoes(contagem.exclusoes)
  return resultado
}
