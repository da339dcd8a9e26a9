/*
 * Holds the state of a payslip import, from reading files to saving and, on request, publishing.
 * The chosen files, type, company and register data produce the lines, and each new array of lines
 * calls for a new plan. Saving does nothing until that plan exists. Reading and saving share one
 * long-work hook, whose progress is returned along with the name of the current stage. A
 * successful save resets the choices, while a failed one keeps them and discards the plan so it is
 * prepared again.
 */
import { useEffect, useMemo, useState } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { agoraEmISO, horaDoInstante } from '@/data/calendario/fuso'
import { useTrabalhoLongo } from '@/data/trabalho/useTrabalhoLongo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Cadastros } from '../../central/useCadastros'
import { prepararPublicacaoDosContracheques, publicarContracheques } from '../../publicarContracheques'
import { enviarImportacao, prepararImportacao } from '../enviarImportacao'
import { type ArquivoDeContracheques, lerArquivoDeContracheques } from '../lerArquivo'
import { type LinhaDaImportacao, linhasDaImportacao } from '../linhasDaImportacao'
import type { PlanoDaImportacao } from '../planoDaImportacao'
import type { TipoDaImportacao } from '../tipos'

export interface ResultadoDaImportacao {
  gravados: number
  retirados: number
  /**
   * Null when the import was saved without publishing.
   */
  publicacao: { publicados: number; doFechamento: number; naoFecham: number } | null
  competencia: Mes
  tipo: TipoDaImportacao
  hora: string
  /** Retirados da lista que continuam publicados. */
  naoSairam: string[]
}

interface Escolhas {
  arquivos: ArquivoDeContracheques[]
  tipo: TipoDaImportacao | null
  empresaId: string
  retirar: boolean
}

/**
 * A null tipo means nobody has picked one, which lets the type suggested by the files apply.
 */
const DO_ZERO: Escolhas = { arquivos: [], tipo: null, empresaId: '', retirar: false }

/** O plano só vale para as linhas de que saiu. */
function usePlano(linhas: readonly LinhaDaImportacao[], tipo: TipoDaImportacao) {
  const [feito, setFeito] = useState<{ de: unknown; plano?: PlanoDaImportacao; erro?: unknown } | null>(null)
  // Compared by reference, so a plan made for an earlier array is already ignored in the render
  // that brings new lines, before the effect runs.
  const atual = feito?.de === linhas ? feito : null
  // A stored error also counts as an outcome, so a failed preparation is not repeated until
  // refazerOPlano clears it.
  const falta = !atual && linhas.length > 0
  useEffect(() => {
    if (!falta) return
    // The cleanup switches this off, so a late answer for replaced lines cannot overwrite the
    // newer plan.
    let vale = true
    prepararImportacao(linhas, tipo).then(
      plano => vale && setFeito({ de: linhas, plano }),
      erro => vale && setFeito({ de: linhas, erro }),
    )
    return () => {
      vale = false
    }
  }, [falta, linhas, tipo])
  return { plano: atual?.plano, erroDoPlano: atual?.erro, refazerOPlano: () => setFeito(null) }
}

export function useImportacao(cadastros: Cadastros) {
  const notify = useToast()
  const { ator } = useAuth()
  const { andamento, rodar } = useTrabalhoLongo()
  const [escolhas, setEscolhas] = useState(DO_ZERO)
  const [etapa, setEtapa] = useState('')
  const [erro, setErro] = useState('')
  const [resultado, setResultado] = useState<ResultadoDaImportacao | null>(null)
  const { arquivos, empresaId } = escolhas
  const sugestao = arquivos.find(({ lido }) => lido.recibos.length)?.sugestao
  // A choice made by hand wins over the suggestion, which comes from the first file with receipts;
  // 'mensal' is the last resort.
  const tipo = escolhas.tipo ?? sugestao?.tipo ?? 'mensal'
  // The memo matters beyond speed: usePlano identifies a plan by this array. A fresh array on
  // every render would make each finished plan stale and start another without end.
  const linhas = useMemo(
    () =>
      linhasDaImportacao(
        arquivos.flatMap(({ lido }) => lido.recibos),
        tipo,
        { ...cadastros, empresaId },
      ),
    [arquivos, tipo, cadastros, empresaId],
  )
  const { plano, erroDoPlano, refazerOPlano } = usePlano(linhas, tipo)
  const escolher = (campos: Partial<Escolhas>) => setEscolhas(antes => ({ ...antes, ...campos }))

  async function juntar(novos: File[]) {
    setEtapa('Lendo os arquivos')
    setResultado(null)
    const lidos = (await rodar(() => Promise.all(novos.map(lerArquivoDeContracheques)))) ?? []
    // A file read again replaces the one of the same name: with a.csv and b.csv held, reading
    // b.csv leaves a.csv followed by the new b.csv.
    const outros = (antes: Escolhas) => antes.arquivos.filter(({ nome }) => !lidos.some(lido => lido.nome === nome))
    setEscolhas(antes => ({ ...antes, arquivos: [...outros(antes), ...lidos] }))
  }

  async function gravar(comPublicacao: boolean) {
    if (!plano) return
    const retirar = escolhas.retirar ? plano.ausentes : []
    // Files that gave no receipts are left out of the names sent with the import.
    const nomes = arquivos.filter(({ lido }) => lido.recibos.length).map(({ nome }) => nome)
    setErro('')
    setEtapa('Gravando')
    try {
      await rodar(async ({ aoAvancar }) => {
        const { gravados, retirados } = await enviarImportacao(
          { linhas, plano, tipo, retirar, arquivos: nomes },
          aoAvancar,
        )
        let publicacao: ResultadoDaImportacao['publicacao'] = null
        // Publishing comes after the save has finished, and a failure in either stage reaches the
        // same catch.
        if (comPublicacao) {
          setEtapa('Publicando')
          const preparada = await prepararPublicacaoDosContracheques(plano.itens)
          const publicados = await publicarContracheques(preparada, ator?.nome, cadastros.empresas, aoAvancar)
          publicacao = { publicados, doFechamento: preparada.doFechamento, naoFecham: preparada.naoFecham.length }
        }
        // The competencia shown is the first in text order, which for year-month text is the
        // earliest: '2026-11' comes before '2026-12'.
        setResultado({
          gravados,
          retirados,
          publicacao,
          tipo,
          hora: horaDoInstante(agoraEmISO()),
          competencia: plano.itens.map(({ documento }) => documento.competencia).sort()[0]!,
          naoSairam: retirar.filter(({ publicado }) => publicado).map(({ nome }) => nome),
        })
      })
      // The result lives in its own state, so it survives this reset and stays until more files
      // are added or another save replaces it.
      setEscolhas(DO_ZERO)
      notify(
        comPublicacao ? 'Importação gravada e publicada no portal.' : 'Importação gravada. Publique quando quiser.',
      )
    } catch (falha) {
      setErro(mensagemDeErro(falha, 'gravar a importação'))
      refazerOPlano()
    }
  }

  return {
    ...escolhas,
    tipo,
    sugestao,
    linhas,
    plano,
    erroDoPlano,
    erro,
    resultado,
    etapa,
    andamento,
    escolher,
    juntar,
    gravar,
    refazerOPlano,
  }
}

export type ImportacaoEmCurso = ReturnType<typeof useImportacao>
