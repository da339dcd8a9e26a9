/*
 * Reads what the support team did in a set of client environments over a period, by calling a
 * server function through useLeitura. The request and the reload counter are serialised together
 * as the reading key, so a change in either gives a new key.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useCallback, useState } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { useLeitura } from '@/data/leituras/useLeitura'
import { periodoValido } from '@/data/ui/listas/periodo'
import { mensagemDeErro } from '@/sessao/erros/frases'

const acessosDoSuporte = noServidor<typeof import('./servidor/acessosDoSuporte.funcao')>('acessosDoSuporte')

/** O que a equipe fez dentro destes clientes no período; `registros` é nulo enquanto se lê. */
export function useAcessosDoSuporte(ambientes: readonly string[] | null, periodo: Periodo) {
  // Raising it changes the key while the request stays the same.
  const [vez, setVez] = useState(0)
  // Without clients or with an invalid period the key is null; an empty client list still makes a
  // request.
  const pedido = ambientes && periodoValido(periodo) && { ambientes: [...ambientes], ...limitesDoPeriodo(periodo) }
  const { atual } = useLeitura(pedido ? JSON.stringify([pedido, vez]) : null, () =>
    acessosDoSuporte(pedido as NonNullable<typeof pedido> & object),
  )
  return {
    registros: atual?.valor?.registros ?? null,
    falhas: atual?.valor?.falhas ?? [],
    operadora: atual?.valor?.operadora,
    erro: atual?.erro ? mensagemDeErro(atual.erro, 'ler os acessos do suporte') : '',
    recarregar: useCallback(() => setVez(n => n + 1), []),
  }
}
