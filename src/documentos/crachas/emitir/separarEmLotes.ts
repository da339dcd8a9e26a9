/*
 * Divides the selected people into one lot per company, each with the model to print, and sets
 * aside those who cannot be printed, with a reason. Everyone in the input ends up in exactly one
 * of the two lists. The model is the one chosen for the company, if it belongs to it, or else the
 * preferred one; a guard model must also pass the legal check. The finished lots can then be
 * scanned for badges that would print with gaps, which warns but does not block.
 */
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { quantidadeComNome } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'
import { type ChaveDoCampo, campoDoCatalogo } from '../modelo/catalogoDeCampos'
import { faltasLegais, levaOCampo } from '../modelo/pendenciasDoModelo'
import type { ModeloDeCracha } from '../tipos'

export interface LoteDeEmissao<P = Funcionario> {
  empresaId: string
  empresa: Empresa
  modelo: ModeloDeCracha
  pessoas: P[]
}

export interface ForaDaEmissao<P = Funcionario> {
  funcionario: P
  motivo: string
}

/**
 * The least a record must carry to be split; the generic parameter keeps the caller's fuller type
 * in the results.
 */
type Pessoa = Pick<Funcionario, 'id' | 'nome' | 'empresaId'>

interface Selecao<P extends Pessoa> {
  pessoas: readonly P[]
  empresas: readonly Empresa[]
  modelos: readonly ModeloDeCracha[]
  /** Empresa → o modelo que se escolheu para ela. */
  escolhaPorEmpresa: Readonly<Record<string, string>>
  empresasComAssinatura: ReadonlySet<string>
}

/**
 * Field, wording and how to read the value. The order here is the order in the sentence. A
 * registration number made of spaces counts as missing.
 */
const DA_FICHA = [
  ['foto', 'sem foto', ({ fotoUrl }) => fotoUrl],
  ['matricula', 'sem matrícula', ({ matricula }) => matricula?.trim()],
] as const satisfies readonly (readonly [ChaveDoCampo, string, (ficha: Funcionario) => unknown])[]

/** Os que sairiam com um lugar vazio: "3 crachás saem sem foto, e 1 sem matrícula"; vazio, se nenhum. */
export function fraseDosIncompletos(lotes: readonly LoteDeEmissao[]): string {
  // Looks at a field just in lots whose model shows it, and drops fields nobody lacks, so the
  // first one left can carry the verb.
  const quantos = DA_FICHA.flatMap(([campo, falta, valor]) => {
    const semEle = lotes.flatMap(({ modelo, pessoas }) =>
      levaOCampo(modelo, campo) ? pessoas.filter(ficha => !valor(ficha)) : [],
    )
    return semEle.length ? [{ n: semEle.length, falta }] : []
  })
  // With 2 lacking the photo and 1 the number: '2 crachás saem sem foto', then ', e 1 sem
  // matrícula'. If nobody lacks the photo, the number comes first and takes the verb itself.
  const [primeira, ...outras] = quantos
  if (!primeira) return ''
  const saem = `${quantidadeComNome(primeira.n, 'crachá sai', 'crachás saem')} ${primeira.falta}`
  return [saem, ...outras.map(({ n, falta }) => `${n} ${falta}`)].join(', e ')
}

/** O padrão da empresa; sem um, o primeiro que ela guardou. */
export function modeloPreferido(modelos: readonly ModeloDeCracha[], empresaId: string): ModeloDeCracha | undefined {
  const daEmpresa = modelos.filter(modelo => modelo.empresaId === empresaId)
  // If several are marked as default, the first in the list wins; undefined means the company has
  // no model.
  return daEmpresa.find(({ padrao }) => padrao) ?? daEmpresa[0]
}

/** Por que o crachá de vigilante desta empresa não valeria; vazio, se vale. */
export function porQueNaoVale(modelo: ModeloDeCracha, nomeDaEmpresa: string, temAssinatura: boolean): string {
  if (!modelo.paraVigilante) return ''
  const faltas = faltasLegais(modelo)
  // Fields are checked before the signature, so a model failing both reports the fields alone.
  if (faltas.length) {
    const campos = faltas.map(({ campo }) => campoDoCatalogo(campo).rotulo).join(', ')
    return `O modelo "${modelo.nome}" é de vigilante e faltam campos da IN 340: ${campos}.`
  }
  return temAssinatura
    ? ''
    : `${nomeDaEmpresa} não tem a assinatura do responsável guardada — sem ela o crachá de vigilante não fica autenticado (IN 340).`
}

/** Cada pessoa com o crachá da empresa dela; quem não pode sair agora fica de fora, com o motivo. */
export function separarEmLotes<P extends Pessoa>({
  pessoas,
  empresas,
  modelos,
  escolhaPorEmpresa,
  empresasComAssinatura,
}: Selecao<P>): { lotes: LoteDeEmissao<P>[]; fora: ForaDaEmissao<P>[]; total: number } {
  const porId = mapaPorId(empresas)
  const lotes: LoteDeEmissao<P>[] = []
  const fora: ForaDaEmissao<P>[] = []
  // The whole company group shares one reason, since everything checked concerns the company or
  // its model.
  const deixarFora = (quem: readonly P[], motivo: string) =>
    fora.push(...quem.map(funcionario => ({ funcionario, motivo })))

  // Ids are trimmed before grouping, so 'e1' and ' e1 ' share a lot, while missing and blank ones
  // meet under the empty key handled first.
  for (const [empresaId, daEmpresa] of agruparPor(pessoas, ({ empresaId }) => empresaId?.trim() ?? '')) {
    if (!empresaId) {
      deixarFora(daEmpresa, 'A ficha não tem empresa empregadora — preencha na ficha do colaborador.')
      continue
    }
    const empresa = porId.get(empresaId)
    // The choice must also belong to this company. An id that is gone or belongs to another
    // company is ignored, and the preferred model takes over.
    const escolhido = modelos.find(
      modelo => modelo.id === escolhaPorEmpresa[empresaId] && modelo.empresaId === empresaId,
    )
    const modelo = escolhido ?? modeloPreferido(modelos, empresaId)
    // The company is tested before the model because the messages that follow need its name.
    if (!empresa) deixarFora(daEmpresa, 'A empresa desta ficha não está cadastrada em Administração → Empresas.')
    else if (!modelo)
      deixarFora(daEmpresa, `${empresa.nome} ainda não tem modelo de crachá — crie no estúdio (Modelos).`)
    else {
      const motivo = porQueNaoVale(modelo, empresa.nome, empresasComAssinatura.has(empresaId))
      if (motivo) deixarFora(daEmpresa, motivo)
      else
        lotes.push({
          empresaId,
          empresa,
          modelo,
          pessoas: daEmpresa.toSorted((a, b) => compararTexto(a.nome, b.nome)),
        })
    }
  }
  lotes.sort((a, b) => compararTexto(a.empresa.nome, b.empresa.nome))
  // Sorted by person across companies, so people with the same reason are not necessarily
  // together.
  fora.sort((a, b) => compararTexto(a.funcionario.nome, b.funcionario.nome))
  // Counts printable people alone: lots of 2 and 3 with 4 left out give 5.
  return { lotes, fora, total: lotes.reduce((soma, lote) => soma + lote.pessoas.length, 0) }
}
