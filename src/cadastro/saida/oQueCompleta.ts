import { diferencasNosDatados } from '@/folha/contrato/coerencia'
import { pontoDesdeDaPessoa } from '@/ponto/frequencia/jornada'
import type { EsocialDaFicha, Funcionario } from '../tipos'

type Campo = keyof Funcionario | keyof EsocialDaFicha

/** Falam da ficha, e não da pessoa: cada uma fica com os seus. */
const DA_FICHA: readonly Campo[] = [
  'id',
  'anteriores',
  'esocial',
  'status',
  'desligamentoEm',
  'contratacaoCancelada',
  'rescisaoId',
  'contratosAnteriores',
  'antesDaReadmissao',
  'motivoDesligamento',
  'situacaoAutomatica',
  'transferenciaId',
  'empresasAnteriores',
  'desligadosNoCancelamento',
  'juntouFichas',
  'pontoDesde',
  'demo',
  'criadoEm',
  'atualizadoEm',
]

/** Só se completam com os de outra ficha do mesmo contrato. */
const DO_CONTRATO: readonly Campo[] = [
  'empresaId',
  'matricula',
  'vinculo',
  'experienciaDias',
  'experienciaProrrogacaoDias',
  'salarioCentavos',
  'vigenciasContratuais',
  'enquadramentoSindical',
  'perfisAnteriores',
  'dtOpcFGTS',
  'dtBase',
  'cnpjSindCategProf',
  'categoria',
  'clauAssec',
  'aprendiz',
  'transferencia',
  'jornada',
  'admissaoNoGoverno',
  'matriculaNoEsocial',
]

/** Valem juntos: a conta de uma ficha no banco da outra pagaria a pessoa errada. */
const INSEPARAVEIS: readonly (readonly Campo[])[] = [
  ['banco', 'agencia', 'conta', 'tipoConta'],
  ['cep', 'logradouro', 'numero', 'complemento', 'bairro', 'cidade', 'uf'],
  ['perfilBeneficioId', 'perfilBeneficioOrigem'],
]

const temValor = (valor: unknown): boolean =>
  valor !== undefined && valor !== null && valor !== '' && !(Array.isArray(valor) && valor.length === 0)

/** O que a ficha que sai tem e falta na que fica: sem isso, o salário e a conta de uma pessoa sumiriam com a repetida. */
export function oQueCompleta(fica: Partial<Funcionario>, sai: Partial<Funcionario>): Partial<Funcionario> {
  const outroContrato = fica.admissao && sai.admissao && fica.admissao !== sai.admissao
  const deFora = new Set<string>(outroContrato ? [...DA_FICHA, ...DO_CONTRATO] : DA_FICHA)
  // A folha paga pelo histórico do contrato: o que desmente a ficha que fica não vem junto.
  const termos = {
    salarioCentavos: fica.salarioCentavos || undefined,
    cargo: fica.cargo || undefined,
    jornada: fica.esocial?.jornada ?? undefined,
  }
  if (diferencasNosDatados(sai, termos).length) deFora.add('vigenciasContratuais')
  const faltam = <T extends object>(naQueFica: T, naQueSai: T): Partial<T> => {
    const tem = (campo: string) => temValor((naQueFica as Record<string, unknown>)[campo])
    const falta = (campo: string) =>
      !(INSEPARAVEIS.find(grupo => grupo.some(outro => outro === campo)) ?? [campo]).some(tem)
    return Object.fromEntries(
      Object.entries(naQueSai).filter(([campo, valor]) => !deFora.has(campo) && temValor(valor) && falta(campo)),
    ) as Partial<T>
  }
  const esocial = faltam(fica.esocial ?? {}, sai.esocial ?? {})
  const [meu, dela] = [fica, sai].map(pontoDesdeDaPessoa)
  return {
    ...faltam(fica, sai),
    // As faltas de antes de uma das fichas existir são da mesma pessoa.
    ...(!outroContrato && meu && dela && dela < meu && { pontoDesde: dela }),
    ...(Object.keys(esocial).length > 0 && { esocial: { ...fica.esocial, ...esocial } }),
  }
}
