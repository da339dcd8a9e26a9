/*
 * Reads a spreadsheet of titles and creates them in batches on the side given by lado. The two
 * steps are separate: ler turns the file into planilha, with its warnings, and importar takes a
 * read sheet and leaves the tally in resultado. Both pass the rows through comDestino, which ties
 * each one to the registered companies, postos, cost centres and accounts, so the caller should
 * wait for pronto before starting either. Stopping or failing midway still yields a result that
 * says how many rows were left.
 */
import { useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { useCollection } from '@/data/leituras/ganchos'
import { lerPlanilha } from '@/data/planilha/lerPlanilha'
import { useTrabalhoLongo } from '@/data/trabalho/useTrabalhoLongo'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro, motivoDoErro } from '@/sessao/erros/frases'
import { useContas } from '../contas/useContas'
import { CRIADORES } from './criarTitulos'
import { apontarDestino, type Cadastrado } from './importacaoDestino'
import { avisosDoQueJaExiste } from './oQueJaExiste'
import {
  type LinhaImportada,
  lerPlanilhaDeAgendamentos,
  type PlanilhaLida,
  SISTEMA_DE_ORIGEM,
} from './planilhaDeAgendamentos'

export type Lado = keyof typeof CRIADORES

/**
 * Stands in for the sheet when the file can't be opened: zero rows and one warning, so the screen
 * handles it like a sheet that was read.
 */
const ILEGIVEL: PlanilhaLida = {
  linhas: [],
  avisos: [`Não consegui ler o arquivo. Ele precisa ser .xlsx, .xls ou .csv exportado do ${SISTEMA_DE_ORIGEM}.`],
  colunas: {},
}

/**
 * A failed duplicate check becomes one more warning, so the sheet still opens.
 */
const naoConferiu = (erro: unknown) => [mensagemDeErro(erro, 'ver se estas contas já estão lançadas')]

export interface ResultadoDaImportacao {
  criadas: number
  recusas: string[]
  /** As linhas a que não se chegou, e a falha, se não foi a pessoa que parou. */
  faltam: number
  falha?: string
}

function useCadastros() {
  const empresas = useCollection<Cadastrado>('empresas')
  const postos = useCollection<Cadastrado>('postos')
  const centros = useCollection<Cadastrado>('centros_custo')
  const { contas, carregando, erro } = useContas()
  const leituras = [empresas, postos, centros]
  return {
    empresas: empresas.data,
    postos: postos.data,
    centrosCusto: centros.data,
    // O saldo de um caixa sai dos movimentos dele, e a linha importada não cria nenhum.
    contas: contas.filter(({ tipo }) => tipo !== 'caixinha'),
    empresaDaTela: useEmpresa().empresaDoQueSeLanca,
    carregando: carregando || leituras.some(uma => uma.carregando),
    erro: erro ?? leituras.find(uma => uma.erro)?.erro ?? null,
  }
}

export function useImportacao(lado: Lado) {
  const cadastros = useCadastros()
  const { fechadoAte } = useParametrosDP().config
  const { andamento, rodar, parar } = useTrabalhoLongo()
  // null means no file chosen yet, 'lendo' that one is being read, and an object that reading has
  // ended, even when it ended in ILEGIVEL.
  const [planilha, setPlanilha] = useState<(PlanilhaLida & { nome: string }) | 'lendo' | null>(null)
  const [resultado, setResultado] = useState<ResultadoDaImportacao | null>(null)

  // The destination is worked out again at each call and not kept in planilha.
  const comDestino = (linhas: readonly LinhaImportada[]) =>
    linhas.map(linha => ({ linha, destino: apontarDestino(linha, cadastros) }))

  async function ler(arquivo: File) {
    setResultado(null)
    setPlanilha('lendo')
    const lida = await lerPlanilha(arquivo, { cruas: true }).then(
      ({ linhas }) => lerPlanilhaDeAgendamentos(linhas),
      () => ILEGIVEL,
    )
    // The search for titles already entered runs for 'pagar' alone, and its warnings come before
    // those of the reading.
    const jaExiste = lado === 'pagar' ? await avisosDoQueJaExiste(comDestino(lida.linhas)).catch(naoConferiu) : []
    setPlanilha({ ...lida, avisos: [...jaExiste, ...lida.avisos], nome: arquivo.name })
  }

  async function importar({ linhas }: PlanilhaLida) {
    const { porVez, criar } = CRIADORES[lado]
    const feito: ResultadoDaImportacao = { criadas: 0, recusas: [], faltam: linhas.length }
    await rodar(async ({ sinal, aoAvancar }) => {
      // With 45 rows and porVez 20 the batches start at 0, 20 and 40, and slice cuts the last one
      // to 5. The stop signal is looked at between batches, so a batch already sent is finished
      // and counted.
      for (let i = 0; i < linhas.length && !sinal.aborted; i += porVez) {
        aoAvancar({ feitos: i, total: linhas.length })
        const leva = comDestino(linhas.slice(i, i + porVez))
        // criar has to answer in the order of the batch, one entry per row, because the position n
        // leads back to the row number shown in the refusal. An empty answer means the row was
        // created.
        for (const [n, recusa] of (await criar(leva, fechadoAte)).entries())
          if (recusa) feito.recusas.push(`Linha ${leva[n]!.linha.linha}: ${recusa}`)
          else feito.criadas++
        // Discounted after criar has answered: if the second of those batches throws, faltam stays
        // at 25 and the first 20 remain counted.
        feito.faltam -= leva.length
      }
    }).catch(erro => {
      feito.falha = motivoDoErro(erro)
    })
    // The catch above absorbs the failure, so this also runs after an error or a stop.
    setResultado(feito)
  }

  // Sem os cadastros, tudo entraria sem empresa, sem centro de custo e sem conta.
  const falha = cadastros.erro && mensagemDeErro(cadastros.erro, 'ler as empresas, os postos e as contas')
  return { planilha, resultado, andamento, falha, pronto: !cadastros.carregando && !falha, ler, importar, parar }
}
