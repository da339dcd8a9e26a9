import { naEmpresaDoMes } from '@/cadastro/contrato/empresaDeOrigem'
import { leitorDaEmpresa } from '@/cadastro/empresas/leitorDaEmpresa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'
import { diaNoFuso, paraISO } from '@/data/calendario/fuso'
import { quantidadeComNome } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { pontoDesdeDaPessoa } from '@/escalas/jornada/jornadaParaFrequencia'
import { type DecimoFechado, decimoReabertoDepoisDePago } from '@/folha/decimo/decimoFechado'
import type { CabecalhoDaFolha } from '@/folha/folhaFechada'
import { prazosDoDecimo } from './prazosDoDecimo'

type DecimoDoAno = Pick<DecimoFechado, 'ano' | 'parcela' | 'empresaId' | 'situacao'> &
  Partial<Pick<DecimoFechado, 'fechadaEm' | 'pagamentoEm' | 'pagaDesde' | 'reabertaEm'>>

export interface DecimosDoAno {
  empresas?: readonly Empresa[]
  /** Os deste ano e os do passado. */
  decimos?: readonly DecimoDoAno[]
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
      venceEm: primeiraPagarAteISO,
      encerram: ['primeira', 'anual'],
      frase: 'Fechar e pagar a primeira parcela, a metade do 13º.',
    },
    { venceEm: segundaPagarAteISO, encerram: ['anual'], frase: 'Fechar e pagar a segunda parcela.' },
  ]
}

const ateQuandoVaiADiferenca = (ano: number): Dia => `${ano + 1}-01-10`

const foiPago = (decimo: DecimoDoAno): boolean =>
  decimo.situacao === 'fechada' || decimoReabertoDepoisDePago({ pagamentoEm: '', ...decimo })

/** O que se reabre depois de pago já não está por pagar: falta só o que a correção mudar. */
function aFecharDeNovo(pagas: readonly DecimoDoAno[], ano: number) {
  if (pagas.some(({ parcela, situacao }) => parcela === 'anual' && situacao === 'fechada')) return []
  const prazos = [prazosDoDecimo(ano).segundaPagarAteISO, ateQuandoVaiADiferenca(ano)]
  return pagas.flatMap(({ parcela, situacao, reabertaEm }) => {
    if (situacao === 'fechada') return []
    const reaberta = diaNoFuso(paraISO(reabertaEm))
    const oQue = parcela === 'primeira' ? 'A primeira parcela foi reaberta' : 'O 13º completo foi reaberto'
    return { venceEm: prazos.find(dia => dia >= reaberta) ?? reaberta, frase: `${oQue}: fechar de novo.` }
  })
}

/** O 13º completo que se fechou antes de dezembro acabar não tem as horas desse mês: a diferença paga-se até 10 de janeiro. */
function diferencaDeDezembro(pagas: readonly DecimoDoAno[], ano: number, hoje: Dia) {
  const venceEm = ateQuandoVaiADiferenca(ano)
  const semDezembro = pagas.some(
    ({ parcela, situacao, fechadaEm }) =>
      parcela === 'anual' && situacao === 'fechada' && !!fechadaEm && diaNoFuso(paraISO(fechadaEm)) <= `${ano}-12-31`,
  )
  return semDezembro && hoje > `${ano}-12-31` && hoje <= venceEm
    ? [{ venceEm, frase: 'Conferir a diferença do 13º pelas horas de dezembro.' }]
    : []
}

/** Um prazo por empresa e parcela, até ela fechar. O 13º completo encerra os dois. */
export function parcelasDoDecimoAFechar(base: DecimosDoAno & { noQuadro: readonly Funcionario[]; hoje: Dia }) {
  const { empresas = [], decimos = [], folhasDoFimDoAno = [], noQuadro, hoje } = base
  const esteAno = Number(hoje.slice(0, 4))
  const empresaDe = leitorDaEmpresa(empresas)
  return [esteAno - 1, esteAno].flatMap(ano => {
    // Quem mudou de empresa em janeiro tem o 13º do ano passado na de antes.
    const naDeDezembro = (ficha: Funcionario) => empresaDe(naEmpresaDoMes(ficha, `${ano}-12`))
    return [...agruparPor(noQuadro, naDeDezembro)].flatMap(([empresaId, fichas]) => {
      const pagas = decimos.filter(decimo => decimo.ano === ano && decimo.empresaId === empresaId && foiPago(decimo))
      const pagou = (parcelas: readonly string[]) => pagas.some(({ parcela }) => parcelas.includes(parcela))
      const nome = empresas.find(({ id }) => id === empresaId)?.nome
      // O 13º do ano passado de quem então pagava noutro sistema pagou-se lá.
      const pagavaAqui =
        ano === esteAno ||
        pagou(['primeira']) ||
        folhasDoFimDoAno.some(folha => !folha.empresaId || folha.empresaId === empresaId)
      const aFechar = pagavaAqui ? parcelasDoAno(ano).filter(({ encerram }) => !pagou(encerram)) : []
      return [...diferencaDeDezembro(pagas, ano, hoje), ...aFecharDeNovo(pagas, ano), ...aFechar].flatMap(
        ({ venceEm, frase }) => {
          const ate = [venceEm, `${ano}-12-31`].sort()[0]!
          // De quem só depois chegou ao sistema, pagou-a o de antes.
          const quantos = fichas.filter(ficha =>
            [ficha.admissao, pontoDesdeDaPessoa(ficha)].every(dia => (dia ?? '') <= ate),
          ).length
          if (!quantos) return []
          const sobre = [nome, quantidadeComNome(quantos, 'colaborador', 'colaboradores')].filter(Boolean).join(' · ')
          return { ...(empresaId && { empresaId }), sobre, venceEm, frase }
        },
      )
    })
  })
}
