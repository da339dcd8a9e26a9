import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'
import { diaNoFuso, paraISO } from '@/data/calendario/fuso'
import { quantidadeComNome } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { leitorDaEmpresa } from '@/folha/calculo/leitorDaEmpresa'
import type { CabecalhoDaFolha } from '@/folha/folhaFechada'
import { pontoDesdeDaPessoa } from '@/ponto/frequencia/jornada'
import type { DecimoFechado } from './decimoFechado'
import { prazosDoDecimo } from './prazosDoDecimo'

export interface DecimosDoAno {
  empresas?: readonly Empresa[]
  /** Os deste ano e os do passado. */
  decimos?: readonly (Pick<DecimoFechado, 'ano' | 'parcela' | 'empresaId' | 'situacao'> &
    Partial<Pick<DecimoFechado, 'fechadaEm'>>)[]
  /** As que se fecharam aqui, dos meses de `mesesQueDizemQuemPaga`. */
  folhasDoFimDoAno?: readonly Pick<CabecalhoDaFolha, 'empresaId'>[]
}

/** Quem paga os salários por aqui deve aqui o 13º. Na virada do ano, a folha de dezembro ainda costuma estar aberta. */
export function mesesQueDizemQuemPaga(hoje: Dia): Mes[] {
  const ano = Number(hoje.slice(0, 4)) - 1
  return [`${ano}-11`, `${ano}-12`]
}

function parcelasDoAno(ano: number) {
  const { primeiraPagarAteISO, segundaPagarAteISO } = prazosDoDecimo(ano)
  return [
    {
      ano,
      venceEm: primeiraPagarAteISO,
      encerram: ['primeira', 'anual'],
      frase: 'Fechar e pagar a primeira parcela, a metade do 13º.',
    },
    { ano, venceEm: segundaPagarAteISO, encerram: ['anual'], frase: 'Fechar e pagar a segunda parcela.' },
  ]
}

/** O 13º completo que se fechou antes de dezembro acabar não tem as horas desse mês: a diferença paga-se até 10 de janeiro. */
function diferencaDeDezembro(fechadas: NonNullable<DecimosDoAno['decimos']>, hoje: Dia) {
  const ano = Number(hoje.slice(0, 4)) - 1
  const venceEm = `${ano + 1}-01-10`
  const semDezembro = fechadas.some(
    ({ ano: doAno, parcela, fechadaEm }) =>
      doAno === ano && parcela === 'anual' && !!fechadaEm && diaNoFuso(paraISO(fechadaEm)) <= `${ano}-12-31`,
  )
  return semDezembro && hoje <= venceEm
    ? [{ ano, venceEm, frase: 'Conferir a diferença do 13º pelas horas de dezembro.' }]
    : []
}

/** Um prazo por empresa e parcela, até ela fechar. O 13º completo encerra os dois. */
export function parcelasDoDecimoAFechar(base: DecimosDoAno & { noQuadro: readonly Funcionario[]; hoje: Dia }) {
  const { empresas = [], decimos = [], folhasDoFimDoAno = [], noQuadro, hoje } = base
  const esteAno = Number(hoje.slice(0, 4))
  return [...agruparPor(noQuadro, leitorDaEmpresa(empresas))].flatMap(([empresaId, fichas]) => {
    const fechadas = decimos.filter(decimo => decimo.empresaId === empresaId && decimo.situacao === 'fechada')
    const fechou = (ano: number, parcelas: readonly string[]) =>
      fechadas.some(decimo => decimo.ano === ano && parcelas.includes(decimo.parcela))
    const nome = empresas.find(({ id }) => id === empresaId)?.nome
    // O 13º do ano passado de quem então pagava noutro sistema pagou-se lá.
    const pagavaAqui =
      fechou(esteAno - 1, ['primeira']) ||
      folhasDoFimDoAno.some(folha => !folha.empresaId || folha.empresaId === empresaId)
    const anos = pagavaAqui ? [esteAno - 1, esteAno] : [esteAno]
    const aFechar = anos.flatMap(parcelasDoAno).filter(({ ano, encerram }) => !fechou(ano, encerram))
    return [...diferencaDeDezembro(fechadas, hoje), ...aFechar].flatMap(({ ano, venceEm, frase }) => {
      const ate = [venceEm, `${ano}-12-31`].sort()[0]!
      // De quem só depois chegou ao sistema, pagou-a o de antes.
      const quantos = fichas.filter(ficha =>
        [ficha.admissao, pontoDesdeDaPessoa(ficha)].every(dia => (dia ?? '') <= ate),
      ).length
      if (!quantos) return []
      const sobre = [nome, quantidadeComNome(quantos, 'colaborador', 'colaboradores')].filter(Boolean).join(' · ')
      return { ...(empresaId && { empresaId }), sobre, venceEm, frase }
    })
  })
}
