import { lerComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO } from '@/afastamentos/ausencias/lancamento'
import { gravarPartes } from '@/cadastro/ficha/salvarFicha'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, type Mes, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { Lotacao } from '@/escalas/tipos'
import { calcularMes } from '@/folha/calculo/calcularMes'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import { autorDaMudanca } from '@/folha/contrato/autorDaMudanca'
import { registrarMudancaDeContrato } from '@/folha/contrato/registrarMudanca'
import { acertosPorPessoa, devolvidoNoutroMes, ultimoAcerto } from '@/folha/diferencas/acertos'
import { lancarDiferencasNoMesSeguinte } from '@/folha/diferencas/lancarDiferencas'
import { mudancasDepoisDoPagamento } from '@/folha/diferencas/mudancasDepoisDoPagamento'
import { pessoasARever, quandoFechou } from '@/folha/diferencas/recados'
import type { RecadoDoMesFechado } from '@/folha/diferencas/tipos'
import { compararFechadaComAgora } from '@/folha/fechamento/compararComAgora'
import { FOLHA_COM_LINHAS } from '@/folha/folhaFechada'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { batidasDoDia, correcoesDoDia, horariosDasBatidas } from '@/ponto/corrigir/correcaoDoDia'
import { gravarCorrecoes } from '@/ponto/corrigir/gravarCorrecoes'
import { excecoesJornada, pessoaDasExcecoes } from '@/ponto/frequencia/excecoes'
import { lerPontoDeTodos } from '@/ponto/frequencia/servidor/lerRegistrosDoPonto'
import type { Ponto } from '@/ponto/tipos'
import type { Vida as VidaDaCasa } from '../paraTestes'
import { naData, POSTOS, type Turno, type Vida } from './mundo'

/* Quem registra o que acontece, no dia em que o sabe, e fecha as folhas: só com o que as telas dizem e propõem. */

export const EMPRESA = 'e1'

export async function abrirEscritorio(casa: VidaDaCasa['casa'], vidas: readonly Vida[]) {
  const { em, banco, raiz, gravar, ler, servidor } = casa
  const lerFicha = async (id: string) => ({ ...(await banco.ler<Funcionario>(`${raiz}/funcionarios/${id}`))!, id })
  const dela = <T>(colecao: string, id: string) =>
    banco.buscar<T & { id: string }>(`${raiz}/${colecao}`, { filtros: [['funcionarioId', '==', id]] })

  await gravar(`empresas/${EMPRESA}`, { nome: 'Guarda Certa', cnpj: '11222333000181' })
  for (const { id } of POSTOS) await gravar(`postos/${id}`, { nome: id, clienteId: 'c' })

  async function cadastrar({ id, admissao, diaBase, salario, posto, periculosidade }: Vida) {
    const { id: postoId, ...jornada } = naData(posto, admissao)
    const plantao = jornada.tipoJornada === '12x36'
    await gravar(`funcionarios/${id}`, {
      ...{ nome: id, status: 'Ativo', empresaId: EMPRESA, cargo: 'Porteiro', vinculo: 'CLT - Prazo Indeterminado' },
      ...{ admissao, pontoDesde: hoje(), salarioCentavos: salario[0]!.valor },
      ...{ adicionalPericulosidade: periculosidade[0]!.valor, almocoAutomatico: plantao },
    })
    const lotacao = { funcionarioId: id, postoId, status: 'Ativo', intervaloMin: 60, ...jornada }
    await gravar(`escalas/${id}`, { ...lotacao, ...(plantao && { diaBase }) })
  }
  for (const vida of vidas) await cadastrar(vida)

  /** As batidas dos turnos que já acabaram. */
  async function bater(turnos: readonly (Turno & { funcionarioId: string })[]) {
    const lote = banco.lote()
    for (const { funcionarioId, dia, postoId, entrada, almoco, saida, esqueceuASaida } of turnos) {
      const marcas = {
        Entrada: entrada,
        ...(almoco && { 'Saída Almoço': almoco[0], 'Retorno Almoço': almoco[1] }),
        ...(!esqueceuASaida && { Saída: saida }),
      }
      for (const [tipo, ms] of Object.entries(marcas))
        lote.gravar(`${raiz}/pontos/${funcionarioId}-${dia}-${tipo.replace(' ', '')}`, {
          ...{ funcionarioId, postoId, tipo, data: new Date(ms).toISOString(), metodo: 'facial' },
        })
    }
    await banco.escrever(lote)
    await servidor.gatilhos.esperar()
  }

  /** "Dia sem saída": digita a da escala, que é o que se costuma saber. */
  async function corrigirAsSaidas(de: Dia, ate: Dia) {
    const [{ pontos }, fichas, escalas] = await Promise.all([
      lerPontoDeTodos(banco, AMBIENTE_DE_TESTE, { de, ate }),
      ler<Funcionario>('funcionarios'),
      ler<Lotacao>('escalas'),
    ])
    const lotacaoDe = (id: string) => escalas.find(({ funcionarioId }) => funcionarioId === id)
    const pessoas = fichas.map(ficha => pessoaDasExcecoes(ficha, lotacaoDe(ficha.id), undefined, []))
    for (const { funcionarioId: id, data, tipo } of excecoesJornada({ pontos, pessoas, de, ate, hoje: hoje() })) {
      if (tipo !== 'dia-aberto') continue
      const batidas = await dela<Ponto>('pontos', id)
      const escala = lotacaoDe(id)!
      const horarios = { ...horariosDasBatidas(batidasDoDia(batidas, data, escala)), saida: escala.horaSaida! }
      const correcoes = correcoesDoDia(batidas, data, horarios, escala)
      if (typeof correcoes === 'string') throw new Error(correcoes)
      await gravarCorrecoes({ id, nome: id }, correcoes, 'Marta', { dia: data, batidas })
    }
  }

  /** A mudança na aba Contrato, com a data de que vale. */
  async function mudarContrato(id: string, aPartirDe: Dia, campos: Partial<Funcionario>) {
    const guardada = await lerFicha(id)
    const { salarioCentavos } = campos
    const mudanca = salarioCentavos
      ? registrarMudancaDeContrato(
          guardada,
          { motivo: 'aumento', aPartirDe, novo: { salarioCentavos } },
          autorDaMudanca(),
          hoje(),
        )
      : null
    if (mudanca && !mudanca.ok) throw new Error(mudanca.erro)
    const ficha = { ...campos, ...(mudanca && { vigenciasContratuais: mudanca.lista }) }
    const partes = { lotacao: null, foto: null }
    const { falhas } = await gravarPartes({ id, aoAbrir: guardada, ficha, desde: { contrato: aPartirDe }, ...partes })
    if (falhas.length) throw new Error(JSON.stringify(falhas))
    await servidor.gatilhos.esperar()
  }

  const atos = vidas.flatMap(({ id, salario, periculosidade, ausencias }) => [
    ...salario.slice(1).map(({ sabe, desde, valor: salarioCentavos }) => ({
      dia: sabe,
      fazer: () => mudarContrato(id, desde, { salarioCentavos }),
    })),
    ...periculosidade.slice(1).map(({ sabe, desde, valor: adicionalPericulosidade }) => ({
      dia: sabe,
      fazer: () => mudarContrato(id, desde, { adicionalPericulosidade }),
    })),
    ...ausencias.flatMap(({ de, ate, atestado }) =>
      atestado
        ? {
            dia: atestado.sabe,
            fazer: () =>
              gravarDias(
                diasDoLancamento(
                  { ...LANCAMENTO_EM_BRANCO, motivo: 'atestado', de, ate },
                  { funcionarioId: id, grupoId: `${id}-${de}` },
                ),
              ),
          }
        : [],
    ),
  ])
  const turnos = vidas.flatMap(vida => vida.turnos.map(turno => ({ ...turno, funcionarioId: vida.id })))

  const fechamentos = new Map<Mes, string>()
  const contextoDe = (competencia: Mes) =>
    lerMesDaFolha(banco, AMBIENTE_DE_TESTE, { competencia, empresaId: EMPRESA, hoje: hoje() })

  /** Os meses já pagos que "Pré-folha" manda rever. */
  async function mesesARever(competenciaAtual: Mes, lancamentos: readonly LancamentoDaPrevia[]): Promise<Mes[]> {
    const recados = await ler<RecadoDoMesFechado>('recados_do_mes_fechado')
    const contexto = await contextoDe(competenciaAtual)
    return pessoasARever({
      ...{ recados, competenciaAtual, fechadoEm: quandoFechou(contexto) },
      ultimoLancamentoDaOrigem: (mes, id) =>
        ultimoAcerto(acertosPorPessoa({ lancamentos, complementares: [] }, mes).get(id)),
    }).map(({ competencia }) => competencia)
  }

  /** "Corrigir sem reabrir": marca todas, e lança-as na folha que a tela propõe. */
  async function acertarMesesPagos(competenciaAtual: Mes) {
    const lancamentos = await ler<LancamentoDaPrevia>('lancamentos_previa')
    for (const mes of await mesesARever(competenciaAtual, lancamentos)) {
      const contexto = await contextoDe(mes)
      const fechada = (await lerComLinhas(banco, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, fechamentos.get(mes)!))!
      const acertos = acertosPorPessoa({ lancamentos, complementares: [] }, mes)
      const recados = await ler<RecadoDoMesFechado>('recados_do_mes_fechado')
      const deHoje = (await calcularMes(contexto)).pessoas.map(({ func, r }) => ({ funcionarioId: func.id, r }))
      const { itens, destino } = await mudancasDepoisDoPagamento({
        ...{ contexto, fechada, acertos, devolvidos: devolvidoNoutroMes(lancamentos, mes) },
        recados: recados.filter(({ competencia }) => competencia === mes),
        pendentes: new Set(compararFechadaComAgora(fechada, deHoje).map(({ funcionarioId }) => funcionarioId)),
      })
      const pessoas = itens.filter(({ propostas }) => propostas.length)
      if (!pessoas.length) continue
      const escolha = { podeAfastamento: true, comAfastamento: new Set<string>() }
      const { erro } = await lancarDiferencasNoMesSeguinte({ ...escolha, pessoas, destino, acertos, mesPago: mes })
      if (erro) throw new Error(erro)
      await servidor.gatilhos.esperar()
    }
  }

  let ate = somarDias(hoje(), -1)
  return {
    /** Vive os dias que faltam até este, e fica na manhã dele. */
    async viverAte(dia: Dia) {
      const dias = [...new Set([...atos.map(ato => ato.dia), dia])].filter(um => um > ate && um <= dia).sort()
      for (const um of dias) {
        em(um, '10:00')
        const desde = ate
        await bater(turnos.filter(turno => turno.dia >= desde && turno.dia < um))
        ate = um
        for (const ato of atos) if (ato.dia === um) await ato.fazer()
        await servidor.gatilhos.esperar()
      }
    },

    /** Devolve o que se pagou a cada um. */
    async fecharFolha(mes: Mes) {
      await corrigirAsSaidas(`${mes}-01`, somarDias(hoje(), -1))
      await acertarMesesPagos(mes)
      const id = await casa.fecharFolha(mes, EMPRESA, somarDias(hoje(), 3))
      fechamentos.set(mes, id)
      return (await lerComLinhas(banco, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, id))!.linhas
    },
  }
}
