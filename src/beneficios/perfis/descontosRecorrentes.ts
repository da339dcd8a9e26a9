import type { Funcionario } from '@/cadastro/tipos'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { normalizarTexto } from '@/data/texto/basico'
import type { TipoDeOutroBeneficio } from '../tipos'
import { registrosDe } from '../transporte/valeTransporte'

type Recorrente = NonNullable<Funcionario['descontosRecorrentes']>[number]

const mesesEntre = (de: Mes, ate: Mes): number =>
  (Number(ate.slice(0, 4)) - Number(de.slice(0, 4))) * 12 + Number(ate.slice(5)) - Number(de.slice(5))

/** Qual das parcelas cai no mês; nula quando nenhuma, zero quando o desconto é de todo mês. */
export function parcelaNoMes({ ativo, valorCentavos, inicio, parcelas }: Recorrente, mes: Mes): number | null {
  if (ativo === false || !(Math.round(valorCentavos) > 0)) return null
  const comeco = ehMes(inicio) ? inicio : mes
  if (comeco > mes) return null
  if (!parcelas || parcelas <= 0) return 0
  const numero = mesesEntre(comeco, mes) + 1
  return numero <= parcelas ? numero : null
}

export const descontoRecorrenteNoMes = (desconto: Recorrente, mes: Mes): boolean => parcelaNoMes(desconto, mes) !== null

const PLANOS_CONHECIDOS =
  /\b(plano|convenio)\b.*\b(saude|medic|odonto|dental)|assistencia (medica|odonto)|\b(coparticipacao|copart)\b/

/** Procurar as duas palavras de um plano leva o quadrado do texto, e é o servidor que as procura. */
const LETRAS_DA_DESCRICAO = 300

export type PlanosDaFicha = Record<'saude' | 'odonto', string[]>

/** Os planos que a ficha já desconta por conta própria: cobrar de novo pelo perfil seria cobrar duas vezes. */
export function planosJaDescontadosNaFicha(
  { descontosRecorrentes }: Pick<Funcionario, 'descontosRecorrentes'>,
  mes: Mes,
  fornecedores: readonly { tipo: TipoDeOutroBeneficio; nome: string }[],
): PlanosDaFicha {
  const planos: PlanosDaFicha = { saude: [], odonto: [] }
  const anotar = (tipo: keyof PlanosDaFicha, descricao: string) => {
    if (!planos[tipo].includes(descricao)) planos[tipo].push(descricao)
  }
  for (const desconto of registrosDe(descontosRecorrentes)) {
    const texto = normalizarTexto(desconto.descricao).slice(0, LETRAS_DA_DESCRICAO).replace(/\s+/g, ' ')
    if (!descontoRecorrenteNoMes(desconto, mes) || desconto.sindical || texto.includes('previd')) continue
    const doFornecedor = fornecedores.filter(
      ({ tipo, nome }) =>
        Object.hasOwn(planos, tipo) &&
        nome.trim().length >= 4 &&
        texto.includes(normalizarTexto(nome).trim().replace(/\s+/g, ' ')),
    )
    for (const { tipo } of doFornecedor) anotar(tipo as keyof PlanosDaFicha, desconto.descricao)
    if (doFornecedor.length || !PLANOS_CONHECIDOS.test(texto)) continue
    const odonto = /odonto|dental/.test(texto)
    if (odonto) anotar('odonto', desconto.descricao)
    if (!odonto || /saude|medic|hospital/.test(texto)) anotar('saude', desconto.descricao)
  }
  return planos
}
