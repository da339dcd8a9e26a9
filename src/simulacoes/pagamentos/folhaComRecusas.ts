import { type Dia, somarDias } from '@/data/calendario/dias'
import { proximoDiaUtil } from '@/data/calendario/diasUteis'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { somaDe } from '@/data/empresa/somaDe'
import { AS_CONTAS, CONTAS, type ContaId, type Favorecido, textoDoPix } from './mundo'
import type { Deve, Verdade } from './verdade'

const LOTES = ['PAGTO SALARIO', 'SISPAG SALARIOS', 'DEB TRANSF FOLHA', 'PAGAMENTOS SALARIOS LOTE 0012']
const DEVOLUCOES = [
  'DEVOL PAGTO SALARIO',
  'ESTORNO SISPAG SALARIOS',
  'CRED DEVOLUCAO TED',
  'DEVOLUCAO PAGAMENTO CONTA ENCERRADA',
]

interface Arquivo {
  contaId: ContaId
  dia: Dia
  daFolha: Extract<Deve, { acao: 'folha' }>
  salarios: readonly { quem: Favorecido; centavos: number }[]
  /** A parte das contas erradas, ou encerradas. */
  recusa: number
  /** O último dia em que se paga outra vez. */
  ate: Dia
}

/** Os salários que saem por arquivo: num débito ou em dois, e os que a conta recusa pagam-se outra vez, por Pix. */
export function levarComRecusas(
  sorte: Sorteio,
  { noBanco }: Pick<Verdade, 'noBanco'>,
  { contaId, dia, daFolha, salarios, recusa, ate }: Arquivo,
): void {
  const { oQue } = daFolha
  const recusados = salarios.filter(({ centavos }) => centavos && sorte.chance(recusa))
  const fora = somaDe(recusados, um => um.centavos)
  const modo = sorte.um(['devolve', 'devolve', 'devolve junto', 'não leva'] as const)
  const naoLeva = modo === 'não leva' && fora > 0
  const saiu = somaDe(salarios, um => um.centavos) - (naoLeva ? fora : 0)
  const lote = sorte.um(LOTES)
  // O banco debita à parte os que têm conta nele, e os que a têm noutro.
  const daqui = somaDe(salarios.slice(0, Math.ceil(salarios.length * 0.6)), um => um.centavos)
  if (sorte.chance(0.35) && daqui < saiu) {
    const emDois = { ...daFolha, oQue: `${oQue}, em dois débitos` }
    noBanco(contaId, dia, -daqui, `${lote} MESMO BANCO`, emDois)
    noBanco(contaId, dia, daqui - saiu, `${lote} OUTROS BANCOS`, emDois)
  } else noBanco(contaId, dia, -saiu, lote, naoLeva ? { ...daFolha, oQue: `${oQue}, sem os recusados` } : daFolha)
  if (!fora) return

  const volta = { acao: 'volta' as const, ids: [], oQue: `${oQue} recusado, a devolução` }
  const amanha = proximoDiaUtil(somarDias(dia, 1))
  const texto = sorte.um(DEVOLUCOES)
  const daEmpresa = AS_CONTAS.filter(id => CONTAS[id].empresaId === CONTAS[contaId].empresaId)
  if (modo === 'devolve junto')
    noBanco(contaId, amanha, fora, texto, recusados[1] ? { ...volta, oQue: `${volta.oQue} de vários` } : volta)
  for (const { quem, centavos } of recusados) {
    const comNome = sorte.chance(0.5) ? `${texto} ${quem.nome.toUpperCase().slice(0, 15)}` : texto
    if (modo === 'devolve') noBanco(contaId, amanha, centavos, comNome, volta)
    // Há quem leve semanas a dizer a conta nova.
    const semanasDepois = proximoDiaUtil(somarDias(amanha, sorte.inteiro(11, 20)))
    const depois =
      sorte.chance(0.25) && semanasDepois <= ate
        ? semanasDepois
        : proximoDiaUtil(somarDias(amanha, sorte.inteiro(0, 2)))
    const porOnde = sorte.chance(0.15) ? sorte.um(daEmpresa) : contaId
    const deOutro = sorte.chance(0.25)
    const aQuem = deOutro ? { nome: 'Rosangela Teixeira', documento: '39053344705' } : quem
    const outraVez = `${oQue} recusado, a segunda vez${deOutro ? ', na conta de outro' : ''}${porOnde === contaId ? '' : ', por outra conta'}`
    // O que o banco não chegou a levar é esta linha que o paga.
    const deve = naoLeva ? { ...daFolha, oQue: `${outraVez}, de um lote sem ele` } : { ...volta, oQue: outraVez }
    noBanco(porOnde, depois, -centavos, textoDoPix(sorte, porOnde, aQuem, depois), deve)
  }
}
