/*
 * Compares the rows read from a file with the company's rubric table and decides what would happen
 * to each, without saving anything. `compararImportacao` checks the size, then takes each row
 * through filters for rows that stay out and repeated codes, through validation, and on to either
 * `destinoDaNova` or `destinoDaQueExiste`. The rows are handled in file order, because the map of
 * codes already seen fills up along the way. The result holds one item per row plus a count by
 * state.
 */
import { ehMes, type Mes } from '@/data/calendario/dias'
import { soDigitos } from '@/data/texto/basico'
import { recusaDaLigacao } from '../ligacoes/moverVerba'
import { type DadosDaRubrica, type RubricaDaEmpresa, rubricaDaVerba, soRubricas } from '../rubricaDaEmpresa'
import { AVISO_SEM_NATUREZA, validarRubrica } from '../tabela/validarRubrica'
import { reproporIncidencias } from './deduzirIncidencias'
import { LIMITE_DE_LINHAS, type LinhaDeImportacao } from './tipos'

type Estado = 'entra' | 'pendente' | 'atualiza' | 'igual' | 'conflito' | 'recusada' | 'fora'

export interface ItemDaComparacao {
  origem: string
  estado: Estado
  codigo: string
  nome: string
  motivo: string | null
  avisos: string[]
  /** O que a linha vai gravar, a partir de `iniValid`. */
  dados: DadosDaRubrica | null
  iniValid: Mes
  extra: LinhaDeImportacao['extra']
}

interface Opcoes {
  iniValid: Mes
  ideTabRubr: string
  atualizarExistentes?: boolean
  trazerSemNatureza?: boolean
}

/**
 * Just the state is mandatory. `compararImportacao` fills the rest with null or an empty list.
 */
type Destino = Pick<ItemDaComparacao, 'estado'> & Partial<Pick<ItemDaComparacao, 'motivo' | 'avisos' | 'dados'>>

/**
 * These keys decide what counts as a difference. `verba` and `ideTabRubr` are not among them, so a
 * row that differs in those alone is 'igual'.
 */
const CONTEUDO = {
  dscRubr: 'nome',
  natRubr: 'natureza',
  tpRubr: 'tipo',
  codIncCP: 'INSS',
  codIncIRRF: 'IRRF',
  codIncFGTS: 'FGTS',
  observacao: 'observação',
}

/** Os nomes dos campos do S-1010 em que as duas diferem. */
export const diferencasDoConteudo = (a: DadosDaRubrica, b: DadosDaRubrica): string[] =>
  (Object.keys(CONTEUDO) as (keyof typeof CONTEUDO)[]).flatMap(campo =>
    (a[campo] ?? '') === (b[campo] ?? '') ? [] : CONTEUDO[campo],
  )

/**
 * A payroll verba stays with the rubric that already has it. The new one then enters with `verba`
 * null and a warning naming the owner. The missing nature warning is dropped because `motivo`
 * already says it, and the empty string left when there is no owner is removed by filter(Boolean)
 * in `compararImportacao`.
 */
function destinoDaNova(dados: DadosDaRubrica, avisos: string[], tabela: readonly RubricaDaEmpresa[]): Destino {
  const dona = dados.verba && rubricaDaVerba(tabela, dados.verba)
  return {
    estado: dados.natRubr ? 'entra' : 'pendente',
    motivo: dados.natRubr ? null : 'Entra pendente: não vai ao governo até alguém escolher a natureza.',
    dados: dona ? { ...dados, verba: null } : dados,
    avisos: [
      ...avisos.filter(aviso => aviso !== AVISO_SEM_NATUREZA),
      dona ? `A verba da folha continua na rubrica ${dona.codigo}.` : '',
    ],
  }
}

/**
 * Equality is tested first, so an identical row is 'igual' and not a conflict even when updating
 * is off.
 */
function destinoDaQueExiste(dados: DadosDaRubrica, linha: RubricaDaEmpresa, { atualizarExistentes }: Opcoes): Destino {
  const { dados: guardada } = linha
  const muda = diferencasDoConteudo(dados, guardada).join(', ')
  if (!muda) return { estado: 'igual' }
  if (!atualizarExistentes)
    return {
      estado: 'conflito',
      motivo: `Já existe na tabela com outro conteúdo (${muda}). Marque "atualizar as que já existem" para trocar.`,
    }
  const { verba = null } = guardada
  // Changing the type could break the link to the verba, so the link is checked again as if the
  // row already had the new data. Rubrics without a verba skip this and may change type.
  const outroTipo = verba && dados.tpRubr !== guardada.tpRubr && recusaDaLigacao({ ...linha, dados }, verba)
  if (outroTipo) return { estado: 'conflito', motivo: `${outroTipo} Ligue a verba a outra rubrica antes.` }
  // Spread last, so an import neither detaches the verba nor moves the rubric away from the table
  // it already has.
  const mantidos = { verba, ideTabRubr: guardada.ideTabRubr || dados.ideTabRubr }
  return { estado: 'atualiza', motivo: `Muda ${muda}.`, dados: { ...dados, ...mantidos } }
}

function destinoDaLinha(
  { dados, extra }: LinhaDeImportacao,
  guardada: RubricaDaEmpresa | undefined,
  tabela: readonly RubricaDaEmpresa[],
  opcoes: Opcoes,
): Destino {
  // Comes before validation, so a deactivated rubric gives this message even if the row is also
  // invalid.
  if (guardada?.desativada)
    return {
      estado: 'conflito',
      motivo: 'Está desativada nesta tabela. A importação não muda nem reativa: se for usar, reative na lista antes.',
    }
  const natRubr = guardada?.dados.natRubr
  // When the file has no digits for the nature, the saved one is borrowed. That counts as a change
  // of nature, so the incidences are deduced again from the yes or no marks, if the row has them.
  const campos =
    natRubr && !soDigitos(dados.natRubr) ? reproporIncidencias(dados, { natRubr }, extra?.marcas).dados : dados
  // A rubric already saved without a nature may arrive without one again. Otherwise the missing
  // nature needs the `trazerSemNatureza` option.
  const aceitarSemNatureza = opcoes.trazerSemNatureza || (guardada && !natRubr)
  const validada = validarRubrica(campos, { ...opcoes, aceitarSemNatureza })
  if (!validada.ok) return { estado: 'recusada', motivo: validada.motivos.join(' ') }
  if (!guardada) return destinoDaNova(validada.dados, validada.avisos, tabela)
  return { ...destinoDaQueExiste(validada.dados, guardada, opcoes), avisos: validada.avisos }
}

export function compararImportacao(
  linhas: readonly LinhaDeImportacao[],
  tabela: readonly RubricaDaEmpresa[],
  opcoes: Opcoes,
): { erro: string | null; itens: ItemDaComparacao[]; contagem: Record<Estado, number> } {
  // Starts with all states at zero, so the early error returns hand back a complete count too.
  const contagem = { entra: 0, pendente: 0, atualiza: 0, igual: 0, conflito: 0, recusada: 0, fora: 0 }
  if (!linhas.length) return { erro: 'O arquivo não trouxe nenhuma rubrica.', itens: [], contagem }
  if (linhas.length > LIMITE_DE_LINHAS) {
    const erro = `O arquivo tem ${linhas.length} linhas — o limite de uma importação é ${LIMITE_DE_LINHAS}. Divida o arquivo.`
    return { erro, itens: [], contagem }
  }
  const guardadas = new Map(soRubricas(tabela).map(linha => [linha.codigo, linha]))
  const ondeJaVeio = new Map<string, string>()

  // A row that does not go to eSocial leaves before its code is noted, so a later row with the
  // same code can still enter.
  function destino(linha: LinhaDeImportacao, codigo: string, origem: string, iniValid: Mes): Destino {
    if (linha.extra?.vaiAoEsocial === false)
      return { estado: 'fora', motivo: 'No sistema anterior este evento não vai ao eSocial.' }
    const primeira = ondeJaVeio.get(codigo)
    if (primeira)
      return {
        estado: 'recusada',
        motivo: `O código ${codigo} aparece de novo no arquivo (já veio em ${primeira}). Fica só a primeira.`,
      }
    // Noted before validation: if the first occurrence is refused, the second is still refused as
    // a repeat. A blank code is not noted, so rows without a code go on to validation instead of
    // being called repeats of one another.
    if (codigo) ondeJaVeio.set(codigo, origem)
    return destinoDaLinha(linha, guardadas.get(codigo), tabela, { ...opcoes, iniValid })
  }

  const itens = linhas.map((linha, i): ItemDaComparacao => {
    const { extra } = linha
    const origem = (linha.origem || `linha ${i + 1}`).slice(0, 60)
    const codigo = linha.dados.codRubr?.trim() ?? ''
    // The later month wins. Months written as year and month sort correctly as text: with
    // '2026-03' in the options, '2026-05' is kept and '2025-01' becomes '2026-03'.
    const iniValid = ehMes(extra?.iniValid) && extra.iniValid > opcoes.iniValid ? extra.iniValid : opcoes.iniValid
    const { estado, motivo = null, dados = null, avisos = [] } = destino(linha, codigo, origem, iniValid)
    contagem[estado]++
    // The shortened code is for display, since the lookup has already used the full trimmed one.
    // Warnings are cut to 200 characters before the Set, so two that differ only after that point
    // merge into one.
    return {
      origem,
      estado,
      motivo,
      dados,
      iniValid,
      extra,
      codigo: codigo.slice(0, 30),
      nome: linha.dados.dscRubr?.trim().slice(0, 100) ?? '',
      avisos: [...new Set([...(linha.avisos ?? []), ...avisos].map(aviso => aviso.slice(0, 200)))].filter(Boolean),
    }
  })
  return { erro: null, itens, contagem }
}
