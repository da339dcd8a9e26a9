/*
 * Brings together everything needed to build the lines on screen and returns the finished list.
 * The lines come from the saved session or are derived from the file, their CPFs drive the
 * employee lookup, and all the sources meet in one request object that stays null while an
 * essential read is pending. The last complete request is kept in a ref, deferred, and only then
 * passed to montarLinhasNaTela. Loading or a paused list therefore leaves the previous list in
 * place.
 */
import { useDeferredValue, useMemo, useRef } from 'react'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { usePostosVisiveis } from '@/escalas/usePostosVisiveis'
import { useContas } from '../../contas/useContas'
import { useCentrosDeCusto } from '../../plano/useCentrosDeCusto'
import { useContasQueAindaSeLancam } from '../../recorrentes/useContasFixas'
import { linhasDoArquivo } from '../casar/jaFeitas'
import type { DestinosOferecidos } from '../extratos/categorizacaoAuto'
import type { ExtratoEmTrabalho } from '../extratos/trabalho'
import { lerLinha, montarLinhasNaTela, type PedidoDasLinhas } from './montarLinhasNaTela'
import type { ResolvidasAqui } from './tipos'
import { useCategoriasDeDespesa } from './useCategoriasDeDespesa'
import type { DadosDaLista } from './useDadosDaLista'
import { useDevidosDoExtrato } from './useDevidosDoExtrato'
import { useFuncionariosPorCpf } from './useFuncionariosPorCpf'

function useDestinosOferecidos(): DestinosOferecidos | undefined {
  const [postos, centros, empresas] = [usePostosVisiveis(), useCentrosDeCusto(), useCollection('empresas')]
  const { carregando, erro } = juntarLeituras(postos, centros, empresas)
  // All three reads must have succeeded. Otherwise the hook gives undefined rather than sets that
  // lack ids, and the list is built without waiting for them.
  const leu = !carregando && !erro
  return useMemo(() => {
    const ids = (lista: readonly { id: string }[]) => new Set(lista.map(({ id }) => id))
    const destinos = {
      postoId: ids(postos.data),
      centroCustoId: ids(centros.paraEscolha),
      empresaId: ids(empresas.data),
    }
    return leu ? destinos : undefined
  }, [leu, postos.data, centros.paraEscolha, empresas.data])
}

/** Com a lista `parada`, como durante um lote, ela não se refaz a cada linha gravada. */
export function useLinhasNaTela(
  { sessao, extrato, conta, linhas: salvas }: ExtratoEmTrabalho,
  {
    titulos,
    dp,
    nomesDeClientes,
    cadastrados,
    clientes,
    contratos,
    empresas,
    sobreOTitulo,
    transferencias,
    carregandoTransferencias,
  }: DadosDaLista,
  resolvidas: ResolvidasAqui,
  parada: boolean,
) {
  // Null whenever a session exists, which makes the memo below take the saved lines instead of
  // deriving them from the file.
  const doArquivo = sessao ? null : extrato.transacoes
  const linhas = useMemo(
    () => (doArquivo ? linhasDoArquivo({ ...titulos, transacoes: doArquivo, conta }) : salvas),
    [doArquivo, titulos, conta, salvas],
  )
  // Returning an empty array inside flatMap drops the lines whose document is missing or is not a
  // CPF.
  const cpfs = useMemo(
    () => linhas.map(lerLinha).flatMap(({ documento }) => (documento?.tipo === 'CPF' ? documento.digitos : [])),
    [linhas],
  )
  const funcionarios = useFuncionariosPorCpf(cpfs)
  const daFolha = useDevidosDoExtrato(extrato)
  const { devidos } = daFolha
  // Também os caixas: o dinheiro que se levantou para eles não é uma despesa.
  const { ativas: contas } = useContas()
  const dasCategorias = useCategoriasDeDespesa()
  const destinos = useDestinosOferecidos()
  // A falsy value counts as still loading below. An empty array is truthy, so having no account
  // left to post does not hold the list back.
  const porLancar = useContasQueAindaSeLancam(extrato.ate)
  const [{ de, ate }, contaId, { porCpf }, { regrasDeCategoria: regras, fechadoAte, feriadosExtras }] = [
    extrato,
    conta?.id,
    funcionarios,
    dp,
  ]
  // Antes de tudo chegar, um Pix da folha, ou uma transferência, passaria por despesa sem correspondência.
  const carregando =
    titulos.carregando || funcionarios.carregando || daFolha.carregando || carregandoTransferencias || !porLancar

  // Every value placed in the request has to appear in the dependencies, since a forgotten one
  // would leave the list showing old data. The reads for categories and destinations are not part
  // of carregando, so their later arrival produces a new request.
  const atual = useMemo((): PedidoDasLinhas | null => {
    if (carregando) return null
    const doCadastro = { contas, funcionarios: porCpf, devidos, cadastrados, empresas, sobreOTitulo }
    const dosClientes = { nomesDeClientes, clientes, contratos }
    const doDinheiroDaCasa = { transferencias, feriadosExtras, porLancar: porLancar ?? [] }
    return {
      ...titulos,
      ...dasCategorias,
      ...doCadastro,
      ...dosClientes,
      ...doDinheiroDaCasa,
      de,
      ate,
      linhas,
      resolvidas,
      contaId,
      regras,
      destinos,
      fechadoAte,
    }
  }, [
    carregando,
    titulos,
    dasCategorias,
    de,
    ate,
    linhas,
    resolvidas,
    contaId,
    contas,
    porCpf,
    devidos,
    regras,
    destinos,
    fechadoAte,
    nomesDeClientes,
    cadastrados,
    clientes,
    contratos,
    empresas,
    sobreOTitulo,
    transferencias,
    feriadosExtras,
    porLancar,
  ])
  // Starts with the first request, which may be null. In that case lista is also null, and the
  // caller must treat it as not ready.
  const ultimo = useRef(atual)
  // While parada is true, new requests are computed but not adopted. The first render after it
  // turns false takes the current one, so all the lines saved during a batch appear together.
  if (atual && !parada) ultimo.current = atual
  // React may render first with the earlier request and build the new list at lower priority,
  // which keeps typing and clicking responsive when there are many lines.
  const pedido = useDeferredValue(ultimo.current)
  const lista = useMemo(() => pedido && montarLinhasNaTela(pedido), [pedido])
  return { lista, erro: titulos.erro, funcionarios, erroDaFolha: daFolha.erro }
}
