/*
 * Gathers the people the office number can reach, joining staff and event providers into one list.
 * Seven live reads feed memoised steps, so a change in one collection redoes just what depends on
 * it. `conversa` serves the people tab and `pessoas` is the same list reshaped for matching
 * against groups.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useHoje } from '@/data/calendario/useHoje'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { colaboradoresParaConversa, prestadoresParaConversa } from '../comecar/pessoasParaConversa'
import { pessoaDoPublico } from '../grupos/pessoaDoPublico'

/** Quem do cadastro o número do escritório alcança. Só lê enquanto `ativo`: são coleções inteiras. */
export function usePessoasDoWhatsApp(ativo: boolean) {
  // The hooks must run on every render, so switching off means passing `semColecao` and not
  // skipping the call.
  const funcionarios = useCollection(ativo ? 'funcionarios_quadro' : semColecao)
  const escalas = useCollection(ativo ? 'escalas' : semColecao)
  const postos = useCollection(ativo ? 'postos' : semColecao)
  const clientes = useCollection(ativo ? 'clientes' : semColecao)
  const empresas = useCollection(ativo ? 'empresas' : semColecao)
  const prestadores = useCollection(ativo ? 'prestadores' : semColecao)
  // The ids of these contacts become `pediramSair`.
  const fora = useCollection(ativo ? 'wa_contatos' : semColecao, onde('recebeMassa', '==', false))
  const dia = useHoje()

  const colaboradores = useMemo(
    () => colaboradoresParaConversa(funcionarios.data, escalas.data, dia, postos.data),
    [funcionarios.data, escalas.data, postos.data, dia],
  )
  // Providers that have `juntadaEm` set are left out.
  const conversa = useMemo(
    () => [
      ...colaboradores.pessoas,
      ...prestadoresParaConversa(prestadores.data.filter(({ juntadaEm }) => !juntadaEm)),
    ],
    [colaboradores, prestadores.data],
  )
  // Waits for the three reads that build the list; posts, clients and companies may arrive later.
  // While this is true `pessoas` is null, which keeps "not known yet" apart from "nobody".
  const carregando = ativo && (funcionarios.carregando || escalas.carregando || prestadores.carregando)
  return {
    pessoas: useMemo(() => (carregando ? null : conversa.map(pessoaDoPublico)), [carregando, conversa]),
    conversa,
    postos: postos.data,
    clientes: clientes.data,
    empresas: empresas.data,
    pediramSair: useMemo(() => new Set(fora.data.map(({ id }) => id)), [fora.data]),
    freelancersFora: colaboradores.freelancersFora,
    erro: funcionarios.erro ?? prestadores.erro,
    carregando,
  }
}

export type PessoasDoWhatsApp = ReturnType<typeof usePessoasDoWhatsApp>
