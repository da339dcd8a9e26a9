/*
 * Supplies the data flow screen from two kinds of source: live listeners keep client names and
 * settings current, while the month's usage is read once per key. The caller gets them together
 * with loading and error states and a way to read again.
 */
import { bancoDeDados, colecaoPorCaminho, documentoPorCaminho } from '@nuvem/cliente/banco'
import { useEffect, useState } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { escutar } from '@/data/leituras/escutar'
import { useLeitura } from '@/data/leituras/useLeitura'
import type { Ambiente } from '@/sessao/tipos'
import { lerAjustesDoUso } from './ajustesDoUso'
import { lerFluxoDoMes } from './lerFluxoDoMes'

/** O fluxo de um mês, lido uma vez; os nomes dos clientes e os ajustes, ao vivo. */
export function useFluxoDeDados(mes: Mes) {
  const [orgs, setOrgs] = useState<Readonly<Record<string, string>>>({})
  const [config, setConfig] = useState(() => lerAjustesDoUso(null))
  // Part of the reading key below: raising it changes the key, so the same month is read again.
  const [vez, setVez] = useState(0)
  // The empty dependency list keeps one listener for the life of the component, and what escutar
  // returns becomes the cleanup of the effect.
  useEffect(
    () =>
      escutar(colecaoPorCaminho(bancoDeDados, 'orgs'), {
        next: ({ docs }) => setOrgs(Object.fromEntries(docs.map(doc => [doc.id, doc.data<Ambiente>().nome || doc.id]))),
        error: erro => console.error('[fluxo] ambientes ilegíveis', erro),
      }),
    [],
  )
  useEffect(
    () =>
      escutar(documentoPorCaminho(bancoDeDados, 'uso_dados_config', 'geral'), {
        next: doc => setConfig(lerAjustesDoUso(doc.data())),
        error: erro => console.error('[fluxo] configuração ilegível', erro),
      }),
    [],
  )
  const { atual } = useLeitura(`${mes} ${vez}`, () => lerFluxoDoMes(mes))
  return {
    orgs,
    config,
    dados: atual?.valor ?? null,
    erro: atual?.erro ? atual.erro.message || 'Não consegui ler o fluxo de dados.' : '',
    carregando: !atual,
    recarregar: () => setVez(antes => antes + 1),
  }
}
