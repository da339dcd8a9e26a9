import { lerComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, vi } from 'vitest'
import { estaEmAberto } from '@/cadastro/esocial/situacoes'
import { RUBRICAS_PADRAO } from '@/convencoes/rubricas/rubricasPadrao'
import type { Dia, Mes } from '@/data/calendario/dias'
import { hoje, paraMs } from '@/data/calendario/fuso'
import { CARGOS_COM_CBO, fichaPronta } from '@/esocial/admissao/paraTestes'
import { empresaPronta } from '@/esocial/empregador/paraTestes'
import { aceitarEvento } from '@/esocial/eventos/servidor/aceite'
import { naMesaDoServidor } from '@/esocial/eventos/servidor/mesa'
import type { EventoDaPessoa } from '@/esocial/pessoas/vinculo'
import { juntarValoresDoEvento } from '@/eventos/noite/valores'
import type { Evento, ValoresDoEvento } from '@/eventos/tipos'
import { calcularMes } from '@/folha/calculo/calcularMes'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import { ultimoAcerto } from '@/folha/diferencas/acertos'
import { lancarDiferencasNoMesSeguinte } from '@/folha/diferencas/lancarDiferencas'
import { diferencasDaLinha, mudancasDepoisDoPagamento } from '@/folha/diferencas/mudancasDepoisDoPagamento'
import { pessoasARever, quandoFechou } from '@/folha/diferencas/recados'
import { lerAcertos } from '@/folha/diferencas/servidor/conferirDiferencas'
import type { RecadoDoMesFechado } from '@/folha/diferencas/tipos'
import {
  assinaturaDaLinha,
  assinaturaDasLinhas,
  linhaAFechar,
  linhaDaPessoaReaberta,
  linhaSemOMes,
  planoDoFechamento,
} from '@/folha/fechamento/planoDoFechamento'
import { fecharFolha, mudarFechamento } from '@/folha/fechamento/usePedidoDoFechamento'
import { FOLHA_COM_LINHAS, idDaFolhaFechada, linhaDaPessoa } from '@/folha/folhaFechada'
import { checkupDoMes } from '@/folha/previa/checkupDoMes'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'

/**
 * A empresa em que se vive um acontecimento, do dia em que começa em diante: o relógio anda quando se manda. Dura até o fim do
 * arquivo; com `onTestFinished`, até o fim do teste que a abre.
 */
export async function abrirCasa(
  comeca: Dia,
  papel?: PapelDeTeste,
  ajustes?: Parameters<typeof entrarNoAmbienteDeTeste>[1],
  noFim: Parameters<typeof entrarNoAmbienteDeTeste>[2] = afterAll,
) {
  // O relógio tem de correr: a página e o servidor medem com ele o que esperam um do outro.
  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true })
  noFim(() => void vi.useRealTimers())
  const em = (dia: Dia, hora = '12:00') => vi.setSystemTime(paraMs(`${dia}T${hora}`)!)
  em(comeca)
  const { servidor, pagina } = await entrarNoAmbienteDeTeste(papel, ajustes, noFim)
  const { banco, gatilhos } = servidor
  const raiz = `orgs/${AMBIENTE_DE_TESTE}`
  const mesDaFolha = (competencia: Mes, empresaId: string | null) =>
    lerMesDaFolha(banco, AMBIENTE_DE_TESTE, { competencia, empresaId, hoje: hoje() })

  return {
    ...{ servidor, pagina, banco, raiz, em },

    /** Como quem guarda um formulário, já com tudo o que o servidor faz a seguir. */
    async gravar(caminho: string, dados: object) {
      await banco.mesclar(`${raiz}/${caminho}`, dados)
      await gatilhos.esperar()
    },

    ler: <T>(colecao: string) => banco.buscar<T & { id: string }>(`${raiz}/${colecao}`),

    /** Uma noite com os valores dela, que se guardam à parte. */
    async lerEvento(id: string) {
      const valores = await banco.ler<ValoresDoEvento>(`${raiz}/eventos_valores/${id}`)
      return juntarValoresDoEvento((await banco.ler<Evento>(`${raiz}/eventos/${id}`))!, valores)
    },

    rotina: (nome: string) => servidor.rotinas.rodar(nome, AMBIENTE_DE_TESTE, new Date()),

    /** A Prévia do mês, como a tela a calcula hoje. */
    async folha(competencia: Mes, empresaId: string | null = null) {
      return calcularMes(await mesDaFolha(competencia, empresaId))
    },

    /** O que a Prévia manda conferir antes de fechar, e de quem. */
    async aConferir(competencia: Mes, empresaId: string | null) {
      const contexto = await mesDaFolha(competencia, empresaId)
      const { achados } = await checkupDoMes(contexto, await calcularMes(contexto))
      return Object.fromEntries(achados.map(({ chave, casos }) => [chave, casos]))
    },

    /**
     * Como quem olha a Prévia e aceita o que ela ressalva, e `doServidor`, o que só ele sabe. De um mês reaberto, `escolhidos` são
     * "Só as pessoas marcadas". Devolve o id do fechamento.
     */
    async fecharFolha(
      competencia: Mes,
      empresaId: string,
      pagamentoEm: Dia,
      doServidor: readonly string[] = [],
      motivoAntecipado = '',
      escolhidos?: string[],
    ) {
      const contexto = await mesDaFolha(competencia, empresaId)
      const [plano, mes] = [planoDoFechamento(contexto, escolhidos), await calcularMes(contexto)]
      const assinatura = assinaturaDasLinhas(mes.pessoas.map(pessoa => linhaAFechar(plano, pessoa)))
      const ressalvas = (await checkupDoMes(contexto, mes)).ressalvas.map(({ chave }) => chave)
      const pedido = { competencia, empresaId, pagamentoEm, motivoAntecipado, assinatura, escolhidos }
      const { id } = await fecharFolha({ ...pedido, ressalvas: [...ressalvas, ...doServidor] })
      await gatilhos.esperar()
      return id
    },

    /** O que a Prévia de um mês fechado propõe acertar com cada um. */
    async diferencas(competencia: Mes, fechamentoId: string) {
      const fechada = (await lerComLinhas(banco, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, fechamentoId))!
      const contexto = await mesDaFolha(competencia, fechada.empresaId)
      return fechada.linhas.map(linha => diferencasDaLinha(contexto, fechada, linha))
    },

    async baterPonto(funcionarioId: string, dias: readonly Dia[], horas = 'E08:00 S17:00') {
      const lote = banco.lote()
      for (const dia of dias)
        for (const { id, ...batida } of batidasDoTexto(horas, dia))
          lote.gravar(`${raiz}/pontos/${funcionarioId}-${dia}-${id}`, { ...batida, funcionarioId })
      await banco.escrever(lote)
      await gatilhos.esperar()
    },
  }
}

export type Casa = Awaited<ReturnType<typeof abrirCasa>>

/** Tudo o que está por enviar ou à espera de resposta. */
export async function oGovernoAceita({ banco, ler, servidor }: Pick<Casa, 'banco' | 'ler' | 'servidor'>) {
  for (const evento of (await ler<EventoDaPessoa>('esocial_eventos')).filter(estaEmAberto))
    await naMesaDoServidor(banco, AMBIENTE_DE_TESTE, mesa =>
      aceitarEvento(mesa, evento, { recibo: `1.1.${'1'.repeat(19)}` }),
    )
  await servidor.gatilhos.esperar()
}

type DitoDeAlguem = [funcionarioId: string, oQue: string, centavos: number]

/** O que a Pré-folha deixa fazer com um mês que a empresa já pagou. */
export function mesPago({ banco, folha, ler, servidor }: Casa, competencia: Mes, empresaId = 'e1') {
  const id = idDaFolhaFechada(competencia, empresaId)
  const lerMes = (mes: Mes) => lerMesDaFolha(banco, AMBIENTE_DE_TESTE, { competencia: mes, empresaId, hoje: hoje() })
  const lerRecados = async () =>
    (await ler<RecadoDoMesFechado>('recados_do_mes_fechado')).filter(recado => recado.competencia === competencia)

  return {
    lerPaga: async () => (await lerComLinhas(banco, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, id))!,

    /** `corrigir` é o que se grava com ela reaberta. */
    async reabrirEFecharSo(funcionarioId: string, corrigir?: () => Promise<unknown>, diaDaDiferenca = hoje()) {
      await mudarFechamento({ id, acao: 'reabrirPessoa', funcionarioId, motivo: 'só agora se soube' })
      await corrigir?.()
      await servidor.gatilhos.esperar()
      const { pessoas, saidas } = await folha(competencia, empresaId)
      const pessoa = [...pessoas, ...saidas].find(({ func }) => func.id === funcionarioId)
      const contexto = await lerMes(competencia)
      const paga = linhaDaPessoa(contexto.fechadasDoMes[0], funcionarioId)!
      const linha = pessoa ? linhaDaPessoaReaberta(contexto, pessoa, paga) : linhaSemOMes(contexto, paga)!
      const assinatura = assinaturaDaLinha(linha)
      await mudarFechamento({ id, acao: 'fecharPessoa', funcionarioId, assinatura, diaDaDiferenca })
      await servidor.gatilhos.esperar()
    },

    /** De quem a Pré-folha de um mês aberto diz que este mudou. */
    async aRever(mes: Mes) {
      const acertos = await lerAcertos(banco, AMBIENTE_DE_TESTE, competencia)
      const meses = pessoasARever({
        recados: await lerRecados(),
        competenciaAtual: mes,
        fechadoEm: quandoFechou(await lerMes(mes)),
        ultimoLancamentoDaOrigem: (_, pessoa) => ultimoAcerto(acertos.get(pessoa)),
      })
      return meses.flatMap(({ pessoas }) => pessoas).sort()
    },

    /** "Corrigir sem reabrir", com todos marcados: o que se propõe, e se lança no mês aberto, e o que só se mostra. */
    async corrigirSemReabrir() {
      const acertos = await lerAcertos(banco, AMBIENTE_DE_TESTE, competencia)
      const { itens, destino } = await mudancasDepoisDoPagamento({
        contexto: await lerMes(competencia),
        acertos,
        devolvidos: new Map(),
        rescisoes: [],
        recados: await lerRecados(),
        fechada: await lerComLinhas(banco, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, id),
        pendentes: new Set(),
      })
      const pessoas = itens.filter(({ propostas }) => propostas.length)
      const escolha = { podeAfastamento: true, comAfastamento: new Set<string>() }
      const pedido = { ...escolha, pessoas, mesPago: competencia, destino, acertos }
      expect(pessoas.length ? await lancarDiferencasNoMesSeguinte(pedido) : {}).not.toHaveProperty('erro')
      await servidor.gatilhos.esperar()
      return itens.flatMap(({ funcionarioId, propostas, outras }) => [
        ...propostas.map(({ natureza, valorCentavos }): DitoDeAlguem => [funcionarioId, natureza, valorCentavos]),
        ...outras.map(({ rotulo, para }): DitoDeAlguem => [funcionarioId, rotulo, para]),
      ])
    },
  }
}

/** Ana, de segunda a sexta na portaria, numa empresa que já tem o que o governo pede. */
export async function anaNaPortaria({ gravar }: Pick<Casa, 'gravar'>, admissao: Dia) {
  const { id: empresaId, ...pronta } = empresaPronta()
  await gravar(`empresas/${empresaId}`, pronta)
  await gravar(`esocial_config/${empresaId}`, { ambiente: 'producao' })
  await gravar('config/dp', { cargos: CARGOS_COM_CBO })
  for (const { codRubr, ...rubrica } of RUBRICAS_PADRAO)
    await gravar(`esocial_tabelas/${codRubr}`, {
      ...{ tipo: 'rubrica', empresaId, codigo: codRubr, iniValid: '2024-01' },
      dados: { ...rubrica, codRubr, ideTabRubr: 'TARVO' },
    })
  await gravar('postos/p', { nome: 'Portaria', uf: 'RJ', municipio: 'Rio de Janeiro' })
  const ficha = { empresaId, status: 'Ativo', salarioCentavos: 3000_00, admissao, pontoDesde: admissao } as const
  await gravar('funcionarios/ana', fichaPronta(ficha))
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
  await gravar('escalas/ana', { funcionarioId: 'ana', postoId: 'p', status: 'Ativo', ...jornada })
  return { empresaId, ficha }
}
