/*
 * Builds the in-app address where a pending item can be corrected, down to the tab and the field's
 * anchor. Items of the Central go through naCentral; the rest lead to their own screen, with the
 * employee record getting a tab as well.
 */
import type { LocalDaCorrecao } from '@/cadastro/esocial/pendencia'
import type { ChaveDaAba } from '@/cadastro/ficha/tipos'
import { idDoCampo } from '@/cadastro/ficha/useCursorNoCampo'

const CENTRAL = '/app/esocial'
const SEM_NATUREZA = 'rubricas_sem_natureza'

/**
 * The later pairs are aliases that lead to an existing tab. A campo outside this map opens the
 * Central without choosing one.
 */
const ABAS_DA_CENTRAL = new Map([
  ...['acao', 'eventos', 'pessoas', 'rubricas', 'cadastro', 'ambiente'].map(aba => [aba, aba] as const),
  ['lotacoes', 'cadastro'],
  ['tabelas', 'cadastro'],
  ['certificado', 'ambiente'],
])

const CAMPOS_DA_FICHA: Partial<Record<ChaveDaAba, string>> = {
  identificacao: 'nome matricula cpf rg pis tel telefone email',
  endereco: 'endereco cep logradouro numero complemento bairro cidade uf codMunicEndereco',
  contrato: `esocial admissao dtAdm cargo cbo salario salarioCentavos empresaId vinculo tipoContrato experienciaDias escala
    jornada categoria transferencia dtTransf cnpjAnterior matriculaAnterior aprendiz dtBase
    dtOpcFGTS cnpjSindCategProf clauAssec admissaoNoGoverno matriculaNoEsocial`,
  ferias: 'ferias',
  ausencias: 'ausencias',
  rescisao: 'rescisao desligamento desligamentoEm',
}

/**
 * Inverts the lists into field to tab. Splitting on any whitespace lets the longer list span
 * several lines.
 */
const ABAS_DA_FICHA = new Map(
  Object.entries(CAMPOS_DA_FICHA).flatMap(([aba, campos]) => campos.split(/\s+/).map(campo => [campo, aba] as const)),
)

function naCentral({ id, campo }: LocalDaCorrecao): string {
  if (campo === SEM_NATUREZA) return `${CENTRAL}?aba=rubricas&situacao=sem_natureza`
  const aba = ABAS_DA_CENTRAL.get(campo ?? '')
  if (!aba) return CENTRAL
  // The id goes into the address unencoded, so only 1 to 30 word characters or hyphens are
  // accepted.
  return `${CENTRAL}?aba=${aba}${aba === 'rubricas' && id && /^[\w-]{1,30}$/.test(id) ? `&rubrica=${id}` : ''}`
}

export function enderecoDaCorrecao(atalho: LocalDaCorrecao): string {
  const { tela, id, campo } = atalho
  // tela becomes part of the path, so anything beyond lower-case letters, digits and hyphens leads
  // to the Central.
  if (!/^[a-z\d-]+$/.test(tela ?? '')) return CENTRAL
  if (tela === 'esocial') return naCentral(atalho)
  if (!id) return `/app/${tela}`
  if (tela !== 'funcionarios') return `/app/${tela}?id=${encodeURIComponent(id)}`
  // Only the last part of the path is looked up: "esocial.dependentes" becomes "dependentes", is
  // not listed and falls to "pessoais", whereas plain "esocial" gives "contrato".
  const aba = ABAS_DA_FICHA.get(campo?.split('.').at(-1) ?? '') ?? 'pessoais'
  return `/app/funcionarios?ficha=${encodeURIComponent(id)}&aba=${aba}${campo ? `#${idDoCampo(campo)}` : ''}`
}
