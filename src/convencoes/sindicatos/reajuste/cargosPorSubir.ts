import { procurarCargo } from '@/cadastro/cargos'
import { emLista } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { VersaoDoInstrumento } from '../../instrumentos'
import { pisoNaConvencao } from '../../pisosDaFolha'
import { daBiblioteca } from '../../regua/biblioteca'
import type { Cadastros } from '../cadastros'
import type { LinhaDoReajuste } from './linhasDoReajuste'

/**
 * O que o reajuste das fichas deixa por mudar em Cargos e Salários; vazio quando nada ficou abaixo do piso novo. Numa versão
 * sem tabela, o piso antigo reconhece-se em quem ganhava o mesmo que o cargo.
 */
export function cargosPorSubir(
  { config, convencoes, hoje }: Pick<Cadastros, 'config' | 'convencoes' | 'hoje'>,
  { clausulas }: VersaoDoInstrumento,
  reajustadas: readonly Pick<LinhaDoReajuste, 'cargo' | 'atualCentavos'>[],
): string {
  const cargoDe = procurarCargo(config.cargos)
  const tabela = daBiblioteca(convencoes, clausulas?.bibliotecaConvencaoId)
  const fontes = { config, competencia: hoje.slice(0, 7) }
  const porSubir = new Map<string, number>()
  for (const { cargo, atualCentavos } of reajustadas) {
    const { nome, salarioBaseCentavos: salario } = cargoDe(cargo) ?? {}
    if (!nome || !salario) continue
    const piso = pisoNaConvencao(fontes, nome, tabela)
    if (piso ? salario < piso.centavos : salario === atualCentavos) porSubir.set(nome, salario)
  }
  if (!porSubir.size) return ''
  const ditos = [...porSubir].map(([nome, salario]) => `${nome} continua a ${formatarCentavos(salario)}`)
  const [mude, partem] = ditos.length > 1 ? ['mude-os', 'deles'] : ['mude-o', 'dele']
  return `Em Cargos e Salários, ${emLista(ditos)}: ${mude} lá também, ou admissões e propostas partem ${partem}.`
}
