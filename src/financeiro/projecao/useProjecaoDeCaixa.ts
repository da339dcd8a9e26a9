/*
 * Gathers the readings behind the cash projection and hands them to montarProjecao, for the
 * company picked in the header. Personnel records and due days feed an asynchronous payroll
 * estimate, while balances decide how far back titles and transfers must be read. The hook joins
 * both sides once the combined reading state shows neither loading nor error and the estimate
 * exists. Object identity matters throughout: the period and the record bundles are memoised
 * because effects and later memos compare them by reference.
 */
import { onde } from '@nuvem/cliente/banco'
import { useEffect, useMemo, useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { type Periodo, somarDias } from '@/data/calendario/dias'
import { useHoje } from '@/data/calendario/useHoje'
import type { DiasDosCompromissos } from '@/data/calendario/vencimentos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida, useDoc } from '@/data/leituras/ganchos'
import { useTitulosDosEventos } from '@/eventos/livros/useTitulosDosEventos'
import { useServicosFiscais } from '@/faturamento/fiscal/useServicosFiscais'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { useDiariasEnviadas } from '../custoDaFolha/useDiariasEnviadas'
import { contasDoCaixa, inicioDosMovimentos } from '../demonstrativos/saldos/saldosDasContas'
import { usePontosDeSaldo, useTransferenciasDesde } from '../demonstrativos/saldos/usePontosDeSaldo'
import { soVeParteDoGasto } from '../limites/avisosDePagamentoPorLimite'
import { juntarTitulos } from '../periodo/buscasDoPeriodo'
import { useTitulosDoPeriodo } from '../periodo/useTitulosDoPeriodo'
import { usePlanoDeContas } from '../plano/usePlanoDeContas'
import { type AjustesDoCaixa, diasDeVencimento } from './ajustesDoCaixa'
import { buscasDaProjecao } from './buscasDaProjecao'
import { estimarMeses, type MesEstimado } from './folha/estimarMeses'
import type { RegistrosDoPessoal } from './folha/quadroDePessoal'
import { montarProjecao } from './montarProjecao'

/**
 * Reads what the payroll estimate needs. The period's own start is passed as second argument of
 * buscasDaProjecao, since the start of the movements is worked out only in useDinheiro; just the
 * ferias, zeradas and lancamentos searches are taken from the result.
 */
function usePessoal(periodo: Periodo) {
  const { config, carregando, erro } = useParametrosDP()
  const empresas = useColecaoConferida('empresas')
  const funcionarios = useColecaoConferida('funcionarios')
  const buscas = buscasDaProjecao(periodo, periodo.de)
  const ferias = useColecaoConferida('ferias', onde(...buscas.ferias))
  const escalas = useColecaoConferida('escalas')
  const zeradas = useColecaoConferida('escalas_zeradas', onde(...buscas.zeradas))
  const postos = useColecaoConferida('postos')
  const riscos = useColecaoConferida('postos_risco')
  const lancamentos = useColecaoConferida('lancamentos_previa', onde(...buscas.lancamentos))
  // This object is a dependency of the effect in useFolhasEstimadas. Built anew on each render, it
  // would abort and restart the estimate every time, and each finished estimate would cause
  // another render, without end.
  const registros = useMemo<RegistrosDoPessoal>(
    () => ({
      config,
      empresas: empresas.data,
      funcionarios: funcionarios.data,
      ferias: ferias.data,
      escalas: escalas.data,
      zeradas: zeradas.data,
      postos: postos.data,
      riscos: riscos.data,
      lancamentos: lancamentos.data,
    }),
    [
      config,
      empresas.data,
      funcionarios.data,
      ferias.data,
      escalas.data,
      zeradas.data,
      postos.data,
      riscos.data,
      lancamentos.data,
    ],
  )
  return {
    registros,
    ...estadoDasLeituras(
      { carregando, erro },
      empresas,
      funcionarios,
      ferias,
      escalas,
      zeradas,
      postos,
      riscos,
      lancamentos,
    ),
  }
}

/** Em fatias, depois de a tela aparecer. Quando só uma ficha muda, a estimativa anterior fica até a nova sair. */
function useFolhasEstimadas(pessoal: RegistrosDoPessoal | null, periodo: Periodo, dias: DiasDosCompromissos) {
  const baseLegal = useFonteDaBase()
  // The result is stored with the period it was computed for, so the render can tell whether it
  // still applies.
  const [pronta, setPronta] = useState<{ periodo: Periodo; folhas?: MesEstimado[]; erro?: Error }>()
  useEffect(() => {
    // Without personnel records nothing starts, but a result already stored stays where it is.
    if (!pessoal) return
    const controle = new AbortController()
    const sinal = controle.signal
    // Success and failure are both dropped once the signal is aborted, so a slow run cannot
    // overwrite the result of the one that replaced it. The stored object has either folhas or
    // erro, so a failed run clears the earlier estimate.
    estimarMeses(pessoal, { ...periodo, dias }, baseLegal, { sinal }).then(
      folhas => sinal.aborted || setPronta({ periodo, folhas }),
      erro => sinal.aborted || setPronta({ periodo, erro }),
    )
    // Runs on unmount and before the effect starts again for new inputs, so at most one estimate
    // is live.
    return () => controle.abort()
  }, [pessoal, periodo, dias, baseLegal])
  // Compared by reference, not by dates. New personnel records under the same period keep the old
  // folhas with carregando false; a new period object hides them at once and shows loading until
  // its own run ends.
  const atual = pronta?.periodo === periodo ? pronta : undefined
  return { folhas: atual?.folhas, erro: atual?.erro, carregando: !atual }
}

/**
 * Reads the money side in two steps: usePontosDeSaldo comes first, because its accounts and points
 * give the date from which movements are needed, and the dated searches are built from that date.
 */
function useDinheiro(periodo: Periodo) {
  const { contas, pontos, ...saldos } = usePontosDeSaldo()
  const desde = inicioDosMovimentos(contasDoCaixa(contas), pontos, periodo.de)
  const buscas = buscasDaProjecao(periodo, desde)
  // While balances load, desde comes from incomplete accounts and points and may still move, so
  // null is passed here in place of a search. The transfers and both event readings follow the
  // same rule.
  const titulos = useTitulosDoPeriodo(saldos.carregando ? null : buscas.titulos)
  const transferencias = useTransferenciasDesde(saldos.carregando ? null : desde)
  const antigas = useColecaoConferida('faturas', onde(...buscas.faturas))
  const dosEventos = useTitulosDosEventos(saldos.carregando ? null : buscas.titulos)
  const faturasDosEventos = useTitulosDosEventos(saldos.carregando ? null : buscas.faturasDosEventos)
  const lancadas = useColecaoConferida('despesas', onde(...buscas.fixasLancadas))
  const fixas = useColecaoConferida('contas_fixas')
  const contratos = useColecaoConferida('contratos')
  const encerramentos = useColecaoConferida('contratos_encerramentos')
  const clientes = useColecaoConferida('clientes')
  const acordos = useColecaoConferida('faturas_cobranca', onde(...buscas.promessas))
  const fechadas = useColecaoConferida('folhas_fechadas', onde(...buscas.fechamentos))
  const adiantados = useColecaoConferida('adiantamentos_fechados', onde(...buscas.fechamentos))
  // Depends on the despesas just read above, so it must come after titulos.
  const { diarias, ...dasDiarias } = useDiariasEnviadas(titulos.despesas, buscas.mesesDaFolha)
  // Faturas are joined from four readings and despesas from three; from faturasDosEventos only the
  // faturas are used. The dependency list names titulos, dosEventos and faturasDosEventos as whole
  // objects, so the memo holds only while those hooks return the same reference.
  const registros = useMemo(
    () => ({
      contas,
      pontos,
      diarias,
      transferencias: transferencias.data,
      contasFixas: fixas.data,
      contratos: contratos.data,
      encerramentos: encerramentos.data,
      clientes: clientes.data,
      acordos: acordos.data,
      folhasFechadas: fechadas.data,
      adiantamentos: adiantados.data,
      faturas: juntarTitulos([antigas.data, titulos.faturas, faturasDosEventos.faturas, dosEventos.faturas]),
      despesas: juntarTitulos([lancadas.data, titulos.despesas, dosEventos.despesas]),
    }),
    [
      contas,
      pontos,
      diarias,
      transferencias.data,
      fixas.data,
      contratos.data,
      encerramentos.data,
      clientes.data,
      acordos.data,
      fechadas.data,
      adiantados.data,
      antigas.data,
      lancadas.data,
      titulos,
      dosEventos,
      faturasDosEventos,
    ],
  )
  // The events' warning travels apart from erro, so it can be shown beside a projection instead of
  // blocking it.
  return {
    registros,
    semOsEventos: dosEventos.aviso,
    ...estadoDasLeituras(
      saldos,
      titulos,
      transferencias,
      antigas,
      lancadas,
      fixas,
      contratos,
      encerramentos,
      clientes,
      acordos,
      fechadas,
      adiantados,
      dosEventos,
      faturasDosEventos,
      dasDiarias,
    ),
  }
}

/** De hoje a `dias` adiante, para a empresa do cabeçalho. `caixa` é nulo até tudo estar lido e estimado. */
export function useProjecaoDeCaixa({ dias, comAtrasos = true }: { dias: number; comAtrasos?: boolean }) {
  const { ator } = useAuth()
  const { empresaSelecionada: empresaId } = useEmpresa()
  const soUmaParte = !!ator && soVeParteDoGasto(ator)
  const de = useHoje()
  const baseLegal = useFonteDaBase()
  // Memoised so its reference changes only with the day or the horizon; useFolhasEstimadas
  // discards its estimate whenever this reference changes. With de on 1 May and dias 30, ate is 31
  // May.
  const periodo = useMemo(() => ({ de, ate: somarDias(de, dias) }), [de, dias])
  const [pessoal, dinheiro, { categorias }] = [usePessoal(periodo), useDinheiro(periodo), usePlanoDeContas()]
  const { config: fiscal, carregando: lendoOFiscal, ilegivel } = useServicosFiscais()
  const ajustes = useDoc<AjustesDoCaixa>('financeiro_config', 'caixa')
  const { feriadosExtras } = pessoal.registros.config
  const vencimentos = useMemo(() => diasDeVencimento(ajustes.data, feriadosExtras), [ajustes.data, feriadosExtras])
  // The estimate also waits for ajustes because the due days passed to it derive from them;
  // starting earlier would compute payroll on days about to change.
  const lido = !pessoal.carregando && !pessoal.erro && !ajustes.carregando
  const { folhas, ...estimativa } = useFolhasEstimadas(
    lido ? pessoal.registros : null,
    periodo,
    vencimentos.compromissos,
  )
  // Puts the fiscal reading into the carregando and erro shape that estadoDasLeituras takes from
  // the others.
  const municipios = {
    carregando: lendoOFiscal,
    erro: ilegivel ? 'As alíquotas de ISS dos municípios não carregaram.' : null,
  }
  const { carregando, erro } = estadoDasLeituras(pessoal, dinheiro, ajustes, municipios, estimativa)
  const { semOsEventos } = dinheiro
  const caixa = useMemo(() => {
    // The folhas check is still needed for the type: the reading state alone does not tell the
    // compiler that they exist.
    if (carregando || erro || !folhas) return null
    const registros = { ...pessoal.registros, ...dinheiro.registros, categorias, fiscal, folhas }
    const projetado = montarProjecao(
      { ...registros, diasDosTributos: vencimentos.tributos },
      { ...periodo, empresaId, soUmaParte, comAtrasos },
      baseLegal,
    )
    // The events' warning goes first, in a copy, leaving the object from montarProjecao unchanged.
    return semOsEventos ? { ...projetado, avisos: [semOsEventos, ...projetado.avisos] } : projetado
  }, [
    carregando,
    erro,
    folhas,
    pessoal.registros,
    dinheiro.registros,
    semOsEventos,
    categorias,
    fiscal,
    vencimentos,
    periodo,
    empresaId,
    soUmaParte,
    comAtrasos,
    baseLegal,
  ])
  // The registros and empresas are returned even while caixa is null, so callers must look at
  // carregando and erro before relying on them. ajustesLidos follows the settings reading alone,
  // whatever the state of the rest.
  return {
    caixa,
    carregando,
    erro,
    vencimentos,
    projecao: caixa?.projecao ?? null,
    ajustes: ajustes.data,
    ajustesLidos: !ajustes.carregando && !ajustes.erro,
    registros: dinheiro.registros,
    empresas: pessoal.registros.empresas,
  }
}
