import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { quantidadeComNome } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { leitorDaEmpresa } from '@/folha/calculo/leitorDaEmpresa'
import type { DecimoFechado } from './decimoFechado'
import { prazosDoDecimo } from './prazosDoDecimo'

export interface DecimosDoAno {
  empresas?: readonly Empresa[]
  decimos?: readonly Pick<DecimoFechado, 'parcela' | 'empresaId' | 'situacao'>[]
}

/** Um prazo por empresa e parcela, até ela fechar. O 13º completo encerra os dois. */
export function parcelasDoDecimoAFechar(base: DecimosDoAno & { noQuadro: readonly Funcionario[]; hoje: Dia }) {
  const { empresas = [], decimos = [], noQuadro, hoje } = base
  const { primeiraPagarAteISO, segundaPagarAteISO } = prazosDoDecimo(Number(hoje.slice(0, 4)))
  const parcelas = [
    {
      venceEm: primeiraPagarAteISO,
      encerram: ['primeira', 'anual'],
      frase: 'Fechar e pagar a primeira parcela, a metade do 13º.',
    },
    { venceEm: segundaPagarAteISO, encerram: ['anual'], frase: 'Fechar e pagar a segunda parcela.' },
  ]
  return [...agruparPor(noQuadro, leitorDaEmpresa(empresas))].flatMap(([empresaId, fichas]) => {
    const fechadas = decimos.filter(decimo => decimo.empresaId === empresaId && decimo.situacao === 'fechada')
    const nome = empresas.find(({ id }) => id === empresaId)?.nome
    return parcelas.flatMap(({ venceEm, encerram, frase }) => {
      const quantos = fichas.filter(({ admissao }) => (admissao ?? '') <= venceEm).length
      if (!quantos || fechadas.some(({ parcela }) => encerram.includes(parcela))) return []
      const sobre = [nome, quantidadeComNome(quantos, 'colaborador', 'colaboradores')].filter(Boolean).join(' · ')
      return { ...(empresaId && { empresaId }), sobre, venceEm, frase }
    })
  })
}
