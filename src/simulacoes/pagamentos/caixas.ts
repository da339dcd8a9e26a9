import { type Mes, somarDias } from '@/data/calendario/dias'
import { proximoDiaUtil } from '@/data/calendario/diasUteis'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import type { Escritorio } from './escritorio'
import { CONTAS, type ContaId, EMPRESAS, type Mundo, POSTOS } from './mundo'
import type { Verdade } from './verdade'

/* O dinheiro que só muda de conta: entre bancos, para o caixa da sede e para o cartão, que depois o gastam. */

const ENTRE: readonly [ContaId, ContaId, number][] = [
  ['b1', 'b2', 1],
  ['b1', 'b2', 1],
  ['b1', 'b3', 1],
  ['b3', 'b1', 0.3],
]

type Peca = { sorte: Sorteio; mundo: Mundo; verdade: Verdade; escritorio: Escritorio }

export function viverOsCaixas({ sorte, mundo, verdade, escritorio }: Peca) {
  const { custar, noBanco, novoId, quando } = verdade
  const no = (mes: Mes, de: number, ate: number) =>
    proximoDiaUtil(`${mes}-${String(sorte.inteiro(de, ate)).padStart(2, '0')}`)

  function transferir(mes: Mes, de: ContaId, para: ContaId) {
    const [dia, centavos] = [no(mes, 2, 26), sorte.um([5, 10, 20, 30, 50]) * 1_000_00]
    if (!dia.startsWith(mes)) return
    const [citaAConta, daqui, dali] = [sorte.chance(0.4), CONTAS[de], CONTAS[para]]
    const texto = (verbo: string, { conta, empresaId }: typeof daqui | typeof dali) =>
      citaAConta
        ? `TRANSF ${verbo === 'ENVIADO' ? 'ENTRE CONTAS' : 'RECEBIDA'} AG 0001 CC ${conta}`
        : `PIX ${verbo} ${EMPRESAS[empresaId].toUpperCase().slice(0, 20)}`
    const entreEmpresas = daqui.empresaId !== dali.empresaId
    const oQue = `transferência ${entreEmpresas ? 'entre empresas' : 'na empresa'}`
    noBanco(de, dia, -centavos, texto('ENVIADO', dali), { acao: 'transferencia', outraContaId: para, oQue })
    noBanco(para, dia, centavos, texto('RECEBIDO', daqui), { acao: 'transferencia', outraContaId: de, oQue })
    if (mundo.costumes.transfereAMao)
      quando(dia, '14:00', () => escritorio.transferir(de, para, centavos, dia, entreEmpresas))
  }

  function levantarParaOCaixa(mes: Mes) {
    const [dia, centavos] = [no(mes, 2, 5), sorte.um([800, 1000, 1500]) * 100]
    if (mes === mundo.meses[0]) {
      const vespera = somarDias(dia, -1)
      quando(vespera, '09:00', () =>
        escritorio.noCaixa({ responsavel: 'Olga', tipo: 'abertura', dia: vespera, valorCentavos: 0, motivo: 'Começo' }),
      )
    }
    const memo = sorte.um(['SAQUE TERMINAL 0341', 'SAQUE BANCO 24H', 'CHEQUE COMPENSADO 000123'])
    noBanco('b1', dia, -centavos, memo, { acao: 'transferencia', outraContaId: 'caixa', oQue: 'saque para o caixa' })
    quando(dia, '14:00', () =>
      escritorio.noCaixa({
        responsavel: 'Olga',
        tipo: 'suprimento',
        dia,
        valorCentavos: centavos,
        contraContaId: 'b1',
      }),
    )
    let resta = centavos
    for (let vezes = 6; vezes; vezes--) {
      const [em, gasto] = [no(mes, 8, 27), Math.min(sorte.inteiro(15_00, 120_00), resta)]
      if (gasto < 5_00 || !em.startsWith(mes)) continue
      resta -= gasto
      const postoId = sorte.um([undefined, POSTOS[0]!.id, POSTOS[1]!.id])
      const categoriaId = sorte.um(['cus-material', 'des-outras', 'des-veiculos'])
      custar({ mes, categoriaId, empresaId: 'e1', postoId, centavos: gasto })
      const dele = { categoriaId, motivo: 'Compra', ...(postoId && { postoId }) }
      quando(em, '16:00', () =>
        escritorio.noCaixa({ responsavel: 'Olga', tipo: 'pagamento', dia: em, valorCentavos: gasto, ...dele }),
      )
    }
  }

  function comprarNoCartao(mes: Mes) {
    let total = 0
    for (let vezes = 3; vezes; vezes--) {
      const fornecedor = sorte.um(mundo.fornecedores.slice(14, 22))
      const [id, centavos, dia] = [novoId('c'), sorte.inteiro(60_00, 700_00), no(mes, 1, 20)]
      const { id: fornecedorId, nome, documento, categoriaId } = fornecedor
      const campos = { descricao: `Cartao ${nome}`, fornecedorId, fornecedorNome: nome, fornecedorDocumento: documento }
      const conta = { ...campos, empresaId: 'e1', categoriaId, valorCentavos: centavos }
      total += centavos
      custar({ mes, categoriaId, empresaId: 'e1', centavos })
      quando(dia, '17:00', async () => {
        await escritorio.lancar(id, { ...conta, dataCompetencia: dia, dataVencimento: dia })
        await escritorio.pagarAMao(id, dia, 'cartao')
      })
    }
    const memo = sorte.um(['PAGTO FATURA CARTAO', 'DEB AUT FATURA CARTAO CREDITO'])
    const deve = { acao: 'transferencia' as const, outraContaId: 'cartao', oQue: 'fatura do cartão' }
    noBanco('b1', no(mes, 28, 28), -total, memo, deve)
  }

  for (const mes of mundo.meses) {
    for (const [de, para, vezes] of ENTRE) if (sorte.chance(vezes)) transferir(mes, de, para)
    levantarParaOCaixa(mes)
    comprarNoCartao(mes)
  }
}
