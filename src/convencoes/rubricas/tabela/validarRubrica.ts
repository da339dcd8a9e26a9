/*
 * Normalizes the fields of a rubrica, lists what is wrong in each one, and picks the table
 * identifier a company's rubricas go under. `errosDaRubrica` gives one answer per field, which
 * suits a form, while `validarRubrica` joins those answers to the findings of `conferirRubrica`
 * and returns either the normalized data with warnings or the reasons for refusal. Both start from
 * `normalizar`, so they judge the same trimmed values. `identificadorDaTabela` stands apart: it
 * reads the company and its existing rows and does no validation.
 */
import { ordemDaFilial } from '@/cadastro/empresas/mesmoEmpregador'
import { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import type { Empresa } from '@/cadastro/tipos'
import { ehMes } from '@/data/calendario/dias'
import { soDigitos, textoAparado } from '@/data/texto/basico'
import { conferirRubrica } from '@/esocial/rubricas/conferirRubrica'
import { ehVerbaDaFolha } from '@/folha/verbas'
import { type DadosDaRubrica, type RubricaDaEmpresa, soRubricas } from '../rubricaDaEmpresa'
import { TABELA_DE_RUBRICAS_DO_SISTEMA } from '../rubricasPadrao'
import { naturezaNaData } from './naturezaNaData'

export type CamposDaRubrica = Partial<DadosDaRubrica>
type Dados = Required<DadosDaRubrica>

interface Opcoes {
  iniValid: string
  ideTabRubr?: string
  aceitarSemNatureza?: boolean
}

export const AVISO_SEM_NATUREZA =
  'Sem natureza: fica PENDENTE — entra na tabela, mas não vai ao governo nem se confere até alguém escolher a natureza.'

/** O identificador de uma tabela de rubricas não passa disto. */
const POSICOES_DA_TABELA = 8

/**
 * Findings of the layout check under these keys are dropped, because `errosDaRubrica` already
 * words them and the person would read the same problem twice. It also lets a rubrica without
 * natureza through when the caller accepts that.
 */
const JA_DITAS = ['rubrica.natRubr', 'rubrica.tpRubr', 'rubrica.codRubr', 'rubrica.dscRubr']

/**
 * The Set keeps the first copy of each phrase in its original order, and the filter then removes
 * the false, null and empty entries left by checks that passed.
 */
const semRepetir = (frases: (string | false | null)[]) => [...new Set(frases)].filter(frase => !!frase) as string[]

/**
 * Missing text becomes an empty string, except `observacao` and `verba`, which become null. The
 * table identifier is cut to eight positions before the fallback, so a blank one takes the
 * system's table.
 */
const normalizar = (campos: CamposDaRubrica, ideTabRubr?: string): Dados => ({
  codRubr: textoAparado(campos.codRubr),
  ideTabRubr: textoAparado(ideTabRubr).slice(0, POSICOES_DA_TABELA) || TABELA_DE_RUBRICAS_DO_SISTEMA,
  dscRubr: textoAparado(campos.dscRubr),
  natRubr: soDigitos(campos.natRubr),
  tpRubr: textoAparado(campos.tpRubr),
  codIncCP: soDigitos(campos.codIncCP),
  codIncIRRF: soDigitos(campos.codIncIRRF),
  codIncFGTS: soDigitos(campos.codIncFGTS),
  observacao: textoAparado(campos.observacao) || null,
  verba: textoAparado(campos.verba) || null,
})

function recusaDoCodigo(codigo: string): string | false {
  if (!codigo) return 'Falta o código da rubrica.'
  // Yields false when the code is good, so the result can sit among the other checks and be
  // filtered out. In this pattern \w covers only unaccented letters, digits and _, so "HORA_50"
  // passes and "FÉRIAS" does not.
  return (
    !/^[\w-]{1,30}$/.test(codigo) &&
    `O código "${codigo.slice(0, 40)}" não serve: use até 30 letras, números, _ ou - (sem espaço nem acento).`
  )
}

/** O que se confere em cada campo; as combinações que o leiaute do governo recusa, só `validarRubrica` diz. */
export function errosDaRubrica(campos: CamposDaRubrica, { iniValid, ideTabRubr, aceitarSemNatureza }: Opcoes) {
  const { codRubr, dscRubr, natRubr, tpRubr, observacao, verba } = normalizar(campos, ideTabRubr)
  // The exemption covers only an empty natureza; one that was filled in is still checked against
  // the start month.
  const semNatureza = !natRubr && !!aceitarSemNatureza
  return {
    codRubr: recusaDoCodigo(codRubr),
    dscRubr:
      (!dscRubr && 'Falta o nome da rubrica.') || (dscRubr.length > 100 && 'O nome da rubrica passa de 100 letras.'),
    iniValid: !ehMes(iniValid) && 'O mês de início da validade não é um mês (AAAA-MM).',
    natRubr: !semNatureza && naturezaNaData(natRubr, iniValid).motivo,
    tpRubr: !/^[1-4]$/.test(tpRubr) && 'Diga se a rubrica é provento, desconto ou informativa.',
    observacao: (observacao?.length ?? 0) > 255 && 'A observação passa de 255 letras.',
    verba: !!verba && !ehVerbaDaFolha(verba) && `A verba da folha "${verba.slice(0, 40)}" não existe no sistema.`,
  }
}

export function validarRubrica(
  campos: CamposDaRubrica | null | undefined,
  opcoes: Opcoes,
): { ok: true; dados: Dados; avisos: string[]; semNatureza: boolean } | { ok: false; motivos: string[] } {
  if (!campos || typeof campos !== 'object') return { ok: false, motivos: ['A rubrica veio vazia.'] }
  const dados = normalizar(campos, opcoes.ideTabRubr)
  const { natRubr, tpRubr } = dados
  const semNatureza = !natRubr && !!opcoes.aceitarSemNatureza

  const coletor = new ColetorDePendencias()
  // Must run before `doLeiaute` is called, since that function only reads what the collector has
  // gathered.
  conferirRubrica(coletor, dados)
  const doLeiaute = (qual: string) =>
    coletor.lista.flatMap(({ chave, gravidade, oQueFalta }) =>
      gravidade === qual && !JA_DITAS.includes(chave) ? oQueFalta : [],
    )

  // One reason is enough to refuse, and then the warnings are not even built. The field errors
  // come before those of the layout.
  const motivos = semRepetir([...Object.values(errosDaRubrica(campos, opcoes)), ...doLeiaute('impede')])
  if (motivos.length) return { ok: false, motivos }
  // Warnings don't stop the rubrica. A natureza 9901 with type 1 or 2 gets the last one; with type
  // 3 or 4 it doesn't.
  const avisos = semRepetir([
    semNatureza && AVISO_SEM_NATUREZA,
    ...doLeiaute('atencao'),
    natRubr.startsWith('99') &&
      /^[12]$/.test(tpRubr) &&
      `A natureza ${natRubr} é de valor informativo — confira se o tipo não é "Informativa".`,
  ])
  return { ok: true, dados, avisos, semNatureza }
}

/**
 * As rubricas novas entram na tabela das que já existem, e nunca na que o sistema anterior deixou no governo. Cada filial tem a
 * sua: o governo recusa que o mesmo CNPJ inclua duas vezes um código na mesma tabela.
 */
export function identificadorDaTabela(
  empresa: Pick<Empresa, 'esocial' | 'cnpj'> | null,
  linhas: readonly RubricaDaEmpresa[],
): string {
  // The first row that has an identifier decides, so new rubricas join the table already in use
  // and the rest of the calculation is skipped.
  const emUso = soRubricas(linhas).find(({ dados }) => dados.ideTabRubr)
  if (emUso) return emUso.dados.ideTabRubr
  const anterior = textoAparado(empresa?.esocial?.jaNoGoverno?.ideTabRubrAnterior).toUpperCase()
  // Drops a single leading zero: "02" becomes "2" and "12" stays as it is.
  const ordem = ordemDaFilial(empresa).replace(/^0/, '')
  // The branch order takes the last positions, and the default name is shortened to make room:
  // order "2" leaves seven positions for the name, order "12" leaves six.
  const daqui = `${TABELA_DE_RUBRICAS_DO_SISTEMA.slice(0, POSICOES_DA_TABELA - ordem.length)}${ordem}`
  // On a clash with the previous system's identifier, the order moves from the end to the front;
  // with no order, a 2 is added to the end.
  if (anterior !== daqui) return daqui
  return ordem ? `${ordem}${TABELA_DE_RUBRICAS_DO_SISTEMA}`.slice(0, POSICOES_DA_TABELA) : `${daqui}2`
}
