import { descontosNaFolhaDoMes } from '@/beneficios/contaCorrente/acertosDosPedidos'
import { comContas } from '@/beneficios/pedidos/leitor'
import { cargosNaData } from '@/cadastro/cargos/passadoDosCargos'
import { empresaDeOrigem } from '@/cadastro/contrato/empresaDeOrigem'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { encargosDaEmpresa } from '@/cadastro/empresas/encargos'
import { leitorDaEmpresa } from '@/cadastro/empresas/leitorDaEmpresa'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { chaveLigada } from '@/convencoes/regua/chaves'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { type Dia, type Mes, mesAnterior, somarDias } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { todosNaData } from '@/data/passado/passado'
import { compararTexto } from '@/data/texto/basico'
import { criarMemoriaPorPessoa } from '@/escalas/batidas/memoriaPorPessoa'
import { porPessoa, type RegistrosDoPonto } from '@/escalas/batidas/registrosDoPonto'
import { contratosPorCliente } from '@/escalas/jornada/horarioDoPosto'
import { abrirDiarias } from '@/ponto/frequencia/diariasReunidas'
import { adiantamentosPagos } from '../adiantamento/adiantamentosPagos'
import type { DecimoFechado, LinhaDoDecimoFechado } from '../decimo/decimoFechado'
import {
  type CabecalhoDaFolha,
  cobrouODecimo,
  type FolhaFechada,
  folhaFechadaVigente,
  idDaFolhaFechada,
  pessoaReabertaNaFolha,
} from '../folhaFechada'
import { juntarLancamentos } from '../lancamentos/lancamentosDoMes'
import { comAsLinhas, comAsLinhasLidas, descontosDoDecimo, type RegistrosDaFolha } from './registrosDaFolha'
import { reguaDaFolha } from './reguaDaFolha'

export interface MesPedido {
  competencia: Mes
  /** Vazia ou nula: todas. */
  empresaId: string | null
  hoje: Dia
  /** Quem lê só algumas empresas não sabe se há outras. */
  soAlgumasEmpresas?: boolean
  /** Os registros são de parte do quadro: faltam linhas aos fechamentos, e é assim mesmo. */
  soAlgumasPessoas?: boolean
}

/** O fechamento da empresa no mês, ainda que reaberto: o corte e o que se pagou continuam nele. */
export const fechamentoGuardado = <F extends CabecalhoDaFolha>(
  fechadas: readonly F[],
  competencia: Mes,
  empresaId: string,
): F | undefined =>
  folhaFechadaVigente(fechadas, competencia, empresaId) ??
  fechadas.find(({ id }) => id === idDaFolhaFechada(competencia, empresaId)) ??
  fechadas.find(({ id }) => id === competencia)

/** Quem só lê algumas empresas não sabe se a pessoa saiu da conta, ou se passou a uma das outras. */
export const podeEstarNoutraEmpresa = (
  { pedido, quadro }: Pick<ContextoDaFolha, 'pedido' | 'quadro'>,
  funcionarioId: string,
): boolean => !!pedido.soAlgumasEmpresas && !quadro.has(funcionarioId)

/** O dia 1º, ou o primeiro que o fechamento antecipado do mês anterior, na empresa de então, deixou para este. */
export function primeiroDiaJulgado(
  { fechadas, competencia, empresaDe }: Pick<ContextoDaFolha, 'fechadas' | 'competencia' | 'empresaDe'>,
  func: Funcionario,
): Dia {
  const anterior = mesAnterior(competencia)
  const corte = fechamentoGuardado(fechadas, anterior, empresaDeOrigem(func, anterior) ?? empresaDe(func))?.apuradoAte
  return corte ? somarDias(corte, 1) : `${competencia}-01`
}

/** Quem está em dois fechamentos vale pelo que não foi reaberto. */
const linhasPorPessoa = (folhas: readonly FolhaFechada[]) =>
  new Map(
    folhas
      .toSorted((a, b) => Number(!a.reabertaEm) - Number(!b.reabertaEm))
      .flatMap(({ linhas }) => linhas.map(linha => [linha.funcionarioId, linha] as const)),
  )

export interface DecimoPago
  extends Pick<
    LinhaDoDecimoFechado,
    | 'brutoCentavos'
    | 'inssCentavos'
    | 'irrfCentavos'
    | 'salarioCentavos'
    | 'remuneracaoCentavos'
    | 'gratificacaoCentavos'
    | 'deducoesDoIrrf'
  > {
  fechadaEm: string
}

const decimosPorPessoa = (fechamentos: readonly DecimoFechado[]) =>
  new Map<string, DecimoPago>(
    fechamentos
      .filter(({ parcela, situacao }) => parcela === 'anual' && situacao === 'fechada')
      .flatMap(({ fechadaEm, linhas }) =>
        linhas.flatMap(linha => (linha.jaTinhaSaido ? [] : [[linha.funcionarioId, { ...linha, fechadaEm }] as const])),
      ),
  )

/** As que valem: sem o mês reaberto, nem a pessoa. */
const linhasQueValem = (folhas: readonly FolhaFechada[]) =>
  new Map(
    folhas
      .filter(({ reabertaEm }) => !reabertaEm)
      .flatMap(folha =>
        folha.linhas.flatMap(linha =>
          pessoaReabertaNaFolha(folha, linha.funcionarioId) ? [] : [[linha.funcionarioId, linha] as const],
        ),
      ),
  )

/** Num mês fechado, a pessoa continua na empresa que a pagou, com os lançamentos de lá. */
function naEmpresaQuePagou(fichas: readonly Funcionario[], folhas: readonly FolhaFechada[]): Funcionario[] {
  const pagadora = new Map(
    folhas.flatMap(({ empresaId, reabertaEm, linhas }) =>
      empresaId && !reabertaEm ? linhas.map(({ funcionarioId }) => [funcionarioId, empresaId] as const) : [],
    ),
  )
  return fichas.map(ficha => {
    const empresaId = pagadora.get(ficha.id)
    return empresaId && empresaId !== ficha.empresaId ? { ...ficha, empresaId } : ficha
  })
}

/** O mês que fechou antes do 13º não passa a dever o saldo dele: quem o cobra é a folha seguinte. */
function semQuemJaFoiPagoSemEle<T>(descontos: Map<string, T>, pagas: ReturnType<typeof linhasQueValem>) {
  for (const [funcionarioId, { r }] of pagas) if (!cobrouODecimo(r)) descontos.delete(funcionarioId)
  return descontos
}

/** Monta o contexto de um mês. Chamado de novo, só refaz os índices das listas que mudaram. */
export function montadorDoContexto() {
  const memoria = criarMemoriaPorPessoa<unknown>()
  const lembrar = <R>(nome: string, entradas: unknown[], calcular: () => R) => memoria(nome, entradas, calcular) as R

  return (pedido: MesPedido, registros: RegistrosDaFolha, ponto: RegistrosDoPonto, baseLegal: BaseParaCalculo) => {
    const { competencia, hoje, soAlgumasEmpresas = false, soAlgumasPessoas = false } = pedido
    const comLinhas = soAlgumasPessoas ? comAsLinhasLidas : comAsLinhas
    const empresaId = pedido.empresaId ?? ''
    const { fechadas, escalas, contratos, riscos, zeradas, motivos, liberacoes } = registros
    // O que se julga é o mês: cada cadastro é como era nele. Sem nada que tenha mudado, são as próprias listas.
    const noMes = <L extends readonly object[]>(nome: string, lista: L): L =>
      lembrar(`${nome} no mês`, [lista, competencia], () => todosNaData(lista, diaDeReferencia(competencia)))
    const parametros = lembrar(
      'config',
      [registros.config],
      (): ParametrosDoDp => ({ ...PARAMETROS_DO_DP_PADRAO, ...registros.config[0] }),
    )
    const config = lembrar('config no mês', [parametros, competencia], () =>
      cargosNaData(parametros, diaDeReferencia(competencia)),
    )
    const empresas = noMes('empresas', registros.empresas)
    const postos = noMes('postos', registros.postos)
    const instrumentos = noMes('instrumentos', registros.instrumentos)
    const empresaDe = leitorDaEmpresa(soAlgumasEmpresas ? [] : empresas)
    const semEmpresa = (ficha: Funcionario) => empresas.length > 0 && !empresaDe(ficha)
    const folhasDe = (mes: Mes, linhas: RegistrosDaFolha['linhasDoMes']): FolhaFechada[] =>
      lembrar(`folhas ${mes === competencia}`, [mes, fechadas, linhas], () =>
        comLinhas(
          fechadas.filter(folha => folha.competencia === mes),
          linhas,
        ),
      )
    const fechadasDoMes = folhasDe(competencia, registros.linhasDoMes)
    const fichas = lembrar('fichas', [registros.funcionarios, fechadasDoMes, competencia], () =>
      naEmpresaQuePagou(
        registros.funcionarios.map(ficha => noContratoDoMes(ficha, competencia)),
        fechadasDoMes,
      ),
    )
    const fechadasDoMesAnterior = folhasDe(mesAnterior(competencia), registros.linhasDoMesAnterior)
    const adiantamentos = lembrar('adiantamentos', [registros.adiantamentos, registros.linhasDosAdiantamentos], () =>
      comLinhas(registros.adiantamentos, registros.linhasDosAdiantamentos),
    )
    // A ordem decide qual desconto fica para o mês seguinte: tem de ser a mesma na página e no servidor.
    const lancamentosGravados = lembrar('gravados', [registros.lancamentos, registros.recorrentes], () =>
      juntarLancamentos(registros.lancamentos, registros.recorrentes).sort((a, b) =>
        `${a.criadoEm} ${a.id}` < `${b.criadoEm} ${b.id}` ? -1 : 1,
      ),
    )
    const { sindicatos, biblioteca: convencoes, efeitosNosVales, contagens } = registros
    const cadastro = lembrar('sindicatos', [sindicatos, instrumentos], () => ({ sindicatos, instrumentos }))
    const entradasDosSaldos = [
      registros.decimos,
      registros.saldosDoDecimo,
      registros.cobrancasDoDecimo,
      fechadasDoMes,
      fechadas,
    ]
    const { pedidosDeVale, contasDosPedidos, complementares, linhasDasComplementares, rescisoes } = registros
    const { complementaresDoMes, linhasDasComplementaresDoMes, pagasComAsDesteMes } = registros
    const linhasPagas = lembrar('pagas', [fechadasDoMes], () => linhasQueValem(fechadasDoMes))
    const postosById = lembrar('postos', [postos], () => mapaPorId(postos))
    return {
      pedido,
      registros,
      competencia,
      empresaId,
      hoje,
      baseLegal,
      config,
      empresas,
      empresaDe,
      semEmpresa,
      ponto,
      liberacoes,
      fechadas,
      fechadasDoMes,
      fechadasDoMesAnterior,
      linhasPagas,
      /** O 13º do ano de cada um, na folha de dezembro. */
      decimosPagos: lembrar('decimos', [registros.decimos, registros.linhasDoDecimo], () =>
        decimosPorPessoa(comAsLinhasLidas(registros.decimos, registros.linhasDoDecimo)),
      ),
      /** Só as que se pagam neste mês ou no seguinte, como esta folha. */
      complementares: lembrar('complementares', [complementares, linhasDasComplementares], () =>
        comAsLinhasLidas(complementares, linhasDasComplementares),
      ),
      complementaresDoMes: lembrar('complementares do mês', [complementaresDoMes, linhasDasComplementaresDoMes], () =>
        comAsLinhasLidas(complementaresDoMes, linhasDasComplementaresDoMes),
      ),
      /** As do mês seguinte que se pagam no mesmo mês que estas, se fecharam primeiro. */
      pagasComAsDesteMes: lembrar('pagas com estas', [fechadas, pagasComAsDesteMes], () =>
        pagasComAsDesteMes.length
          ? comAsLinhasLidas(fechadas, pagasComAsDesteMes).filter(({ linhas }) => linhas.length)
          : [],
      ),
      rescisoes: lembrar('rescisoes', [rescisoes], () => porPessoa(rescisoes)),
      adiantamentos,
      lancamentosGravados,
      /** O começo de hoje: a página e o servidor fazem a conta em horas diferentes. */
      agora: new Date(limitesDoPeriodo({ de: hoje, ate: hoje }).de),
      coberturas: registros.coberturas,
      diarias: lembrar('diarias', [registros.diarias], () => abrirDiarias(registros.diarias)),
      /** Todas as fichas, de qualquer empresa. */
      quadro: lembrar('quadro', [fichas], () => mapaPorId(fichas)),
      /** As da empresa pedida, por nome, estejam ou não na folha do mês. */
      funcionarios: lembrar('funcionarios', [fichas, empresas, empresaId, soAlgumasEmpresas], () =>
        fichas
          .filter(ficha => (empresaId ? empresaDe(ficha) === empresaId : !semEmpresa(ficha)))
          .sort((a, b) => compararTexto(a.nome, b.nome) || compararTexto(a.id, b.id)),
      ),
      encargosDe: (id: string) =>
        lembrar(`encargos ${id}`, [empresas, config], () => encargosDaEmpresa(empresas, config, id)),
      calendarios: lembrar('calendarios', [postos, config], () => calendariosDosPostos(postos, config)),
      postos: postosById,
      convencoes,
      regua: chaveLigada(config, competencia) ? cadastro : null,
      reguaDe: lembrar('regua', [cadastro, config, competencia, postosById, convencoes, linhasPagas], () =>
        reguaDaFolha({ cadastro, config, competencia, postosById, convencoes }, linhasPagas),
      ),
      riscos: lembrar('riscos', [riscos], () => mapaPorId(riscos)),
      contratosDoCliente: lembrar('contratos', [contratos], () => contratosPorCliente(contratos)),
      escalas: lembrar('escalas', [escalas], () => porPessoa(escalas)),
      zeradas: lembrar('zeradas', [zeradas], () => porPessoa(zeradas)),
      motivos: lembrar('motivos', [motivos], () => porPessoa(motivos)),
      efeitosNosVales: lembrar(
        'efeitos',
        [JSON.stringify(efeitosNosVales)],
        () => new Map(Object.entries(efeitosNosVales ?? {})),
      ),
      contagens: lembrar('contagens', [JSON.stringify(contagens)], () => new Map(Object.entries(contagens ?? {}))),
      descontosDosAcertos: lembrar('acertos', [pedidosDeVale, contasDosPedidos, competencia], () => {
        const blocos = agruparPor(contasDosPedidos, ({ pedidoId }) => pedidoId)
        const pedidos = pedidosDeVale.map(cabecalho => comContas(cabecalho, blocos.get(cabecalho.id) ?? []))
        return descontosNaFolhaDoMes(pedidos, competencia)
      }),
      lancamentos: lembrar('lancamentos', [lancamentosGravados], () => porPessoa(lancamentosGravados)),
      saldosDoDecimo: lembrar('saldos', entradasDosSaldos, () =>
        semQuemJaFoiPagoSemEle(descontosDoDecimo(registros, competencia), linhasPagas),
      ),
      entradasDosSaldos,
      adiantados: lembrar('adiantados', [adiantamentos], () => adiantamentosPagos(adiantamentos, competencia)),
      linhasDoMesAnterior: lembrar('anteriores', [fechadasDoMesAnterior], () => linhasPorPessoa(fechadasDoMesAnterior)),
    }
  }
}

/** Tudo o que a conta de um mês precisa, já separado por pessoa. */
export type ContextoDaFolha = ReturnType<ReturnType<typeof montadorDoContexto>> & {
  /** Extras, noturno e faltas só até este dia. Sem ele, vale o corte do fechamento guardado. */
  apuradoAte?: Dia | null
}
