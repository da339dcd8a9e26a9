/*
 * Holds the state of an import, from the chosen file to the answer of the server. escolher fills
 * lido; the plano is worked out from lido, the options and the current table, and is never stored.
 * corrigir and trocarColunas replace lido, which makes the comparison run again. importar sends
 * the corrected rows with the options, not the plano. One recado holds either the error or the
 * summary, so a new one replaces the other.
 */
import { useMemo, useState } from 'react'
import { mensagemDoErroDoEsocial, pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { Empresa } from '@/cadastro/tipos'
import { compararImportacao } from '@/convencoes/rubricas/importar/compararImportacao'
import { reproporIncidencias } from '@/convencoes/rubricas/importar/deduzirIncidencias'
import type { ColunasDasRubricas } from '@/convencoes/rubricas/importar/lerPlanilhaDeRubricas'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { type CamposDaRubrica, identificadorDaTabela } from '@/convencoes/rubricas/tabela/validarRubrica'
import { mesAnterior } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { useToast } from '@/data/ui/avisos/toasts'
import { referenciasDaEmpresa, referenciasDoArquivo } from '../sugestao/sugerirNatureza'
import { type ArquivoDeRubricas, comAsColunas, lerArquivoDeRubricas } from './lerArquivoDeRubricas'

type Lido = ArquivoDeRubricas & { nome: string; avisos: string[] }

export function useImportacao(empresa: Empresa, tabela: readonly RubricaDaEmpresa[]) {
  const avisar = useToast()
  const [lido, setLido] = useState<Lido | null>(null)
  // The natureza accepted from a suggestion, by row position. It has meaning just for the current
  // rows, so it is emptied when another file or other columns change them.
  const [sugeridas, setSugeridas] = useState<Record<number, string | undefined>>({})
  // A folha que está aberta costuma ser a do mês passado.
  const [opcoes, setOpcoes] = useState({
    atualizarExistentes: false,
    trazerSemNatureza: true,
    iniValid: mesAnterior(hoje().slice(0, 7)),
  })
  const [ocupado, setOcupado] = useState(false)
  const [recado, setRecado] = useState<{ erro?: string; resumo?: string }>({})
  // Depends on the identity of lido and opcoes, so both must be replaced by new objects and not
  // changed in place, or the preview would stay old.
  const plano = useMemo(
    () =>
      lido &&
      compararImportacao(lido.linhas, tabela, { ...opcoes, ideTabRubr: identificadorDaTabela(empresa, tabela) }),
    [lido, tabela, opcoes, empresa],
  )
  const referencias = useMemo(
    () => [...referenciasDaEmpresa(tabela), ...referenciasDoArquivo(lido?.linhas ?? [])],
    [tabela, lido],
  )
  // Compares with the current natureza: if "1000" was accepted and the user then corrects it to
  // "1002", the row no longer counts as suggested.
  const daSugestao = (lugar: number) => !!sugeridas[lugar] && sugeridas[lugar] === lido?.linhas[lugar]?.dados.natRubr

  // Clears the previous file before reading, so a refused file does not leave the old rows ready
  // to import. Called without a file, it just clears.
  async function escolher(arquivo: File | undefined) {
    setLido(null)
    setSugeridas({})
    setRecado({})
    if (!arquivo) return
    setOcupado(true)
    const leitura = await lerArquivoDeRubricas(arquivo)
    if (leitura.ok) setLido({ ...leitura, nome: arquivo.name })
    else setRecado({ erro: leitura.motivo })
    setOcupado(false)
  }

  // The rows are built again from the cells, so earlier corrections and accepted suggestions do
  // not carry over.
  function trocarColunas(colunas: ColunasDasRubricas) {
    if (lido?.planilha) setLido({ ...lido, ...comAsColunas({ ...lido.planilha, colunas }) })
    setSugeridas({})
  }

  function corrigir(lugar: number, mudanca: CamposDaRubrica, pelaSugestao = false) {
    const linha = lido?.linhas[lugar]
    if (!linha) return
    // The marcas of the row go in with the change. Once an incidência is chosen by hand they are
    // set to null below, so later corrections receive none.
    const { dados } = reproporIncidencias(linha.dados, mudanca, linha.extra?.marcas)
    // Incidência escolhida à mão não se deduz mais das marcas.
    const aMao = Object.keys(mudanca).some(campo => campo.startsWith('codInc'))
    setLido({
      ...lido,
      linhas: lido.linhas.with(lugar, { ...linha, dados, extra: { ...linha.extra, ...(aMao && { marcas: null }) } }),
    })
    if (pelaSugestao) setSugeridas({ ...sugeridas, [lugar]: mudanca.natRubr })
  }

  async function importar() {
    if (!lido) return
    setOcupado(true)
    try {
      // Tells the server which naturezas came from an accepted suggestion; the other rows send
      // null.
      const linhas = lido.linhas.map(({ origem, dados, extra }, lugar) => ({
        origem,
        dados,
        extra: { ...extra, naturezaDaSugestao: daSugestao(lugar) ? dados.natRubr : null },
      }))
      const { criadas, pendentes, atualizadas, usoAnotado } = await pedirAoEsocial<
        typeof import('@/convencoes/rubricas/servidor/importarRubricas.acao')
      >({
        acao: 'importarRubricas',
        empresaId: empresa.id,
        ...opcoes,
        linhas,
        origem: { tipo: lido.tipo, arquivo: lido.nome },
      })
      // Zero counts are left out of the sentence: with 12 new, 3 pending and 2 updated it begins
      // "12 rubrica(s) nova(s), 3 sem natureza (pendentes) e 2 atualizada(s)".
      const semNatureza = pendentes ? `, ${pendentes} sem natureza (pendentes)` : ''
      const uso = usoAnotado ? `; o uso no sistema anterior foi anotado em ${usoAnotado} que já estavam na tabela` : ''
      const resumo = `${criadas} rubrica(s) nova(s)${semNatureza} e ${atualizadas} atualizada(s)${uso} — nada foi ao governo; todas "a conferir pelo contador".`
      // Runs after the server has answered, which empties the preview and disables the button
      // against a second sending. On failure lido stays, with its corrections, for another try.
      setLido(null)
      setRecado({ resumo })
      avisar(resumo, 'success')
    } catch (falha) {
      setRecado({ erro: mensagemDoErroDoEsocial(falha) })
    }
    setOcupado(false)
  }

  // Equal rows also count when the file says whether they were used, since that use can still be
  // noted in the table.
  const haOQueImportar = !!plano?.itens.some(
    ({ estado, extra }) =>
      ['entra', 'pendente', 'atualiza'].includes(estado) || (estado === 'igual' && typeof extra?.usada === 'boolean'),
  )
  return {
    lido,
    plano,
    referencias,
    opcoes,
    ocupado,
    haOQueImportar,
    ...recado,
    setOpcoes,
    daSugestao,
    escolher,
    trocarColunas,
    corrigir,
    importar,
  }
}
