/*
 * Builds the demonstration accounts, cash box movements, transfers and one intercompany loan
 * contract, all dated relative to the `hoje` that `gerar` receives. It reads the companies already
 * generated, gives each a receiving account, adds the payroll account and the cash box, and wraps
 * the lot as documents. The records refer to one another by id, so ids, amounts and days have to
 * agree between the movement list, the transfers and the contract. The cash box balance is
 * computed from its movements, which is why they are built first.
 */
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Empresa } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { limparDocumento } from '@/data/texto/documento'
import { estadoDoCaixa, saldoGuardadoDoCaixa } from '../caixa/estadoDoCaixa'
import { normalizarParametrosDoCaixa } from '../caixa/parametros'
import type { MovimentoDeCaixa } from '../caixa/tipos'
import { type ContratoDeMutuo, idDoContratoDeMutuo, montarContratoDeMutuo } from '../entreEmpresas/contratoDeMutuo'
import { veredictoDaTransferencia } from '../entreEmpresas/veredictoDaTransferencia'
import { type ContaFinanceira, pontasDaTransferencia, type Transferencia } from './tipos'

export const contaDeExemplo = (empresaId: string): string => `conta-${empresaId}`
export const CONTA_DA_FOLHA = 'conta-da-folha'
export const CAIXA_DE_EXEMPLO = 'caixa-da-sede'

const QUEM_GUARDA = 'Renata Campos'
/**
 * 15:00 UTC is noon at UTC-3, so the timestamp falls on the same calendar day in both zones.
 */
const aoMeioDia = (dia: Dia) => `${dia}T15:00:00.000Z`

function movimentosDoCaixa(hoje: Dia): MovimentoDeCaixa[] {
  // Keep the entries oldest first: `gerar` takes the day of the last one as the day of the cash
  // balance. The figures follow on from each other: 300.00 opening + 800.00 supply + 42.00
  // received = the 1,142.00 expected at the count, which finds 1,140.00, so 2.00 short.
  const historia: [diasAtras: number, Pick<MovimentoDeCaixa, 'tipo' | 'valorCentavos'> & Partial<MovimentoDeCaixa>][] =
    [
      [20, { tipo: 'abertura', valorCentavos: 300_00 }],
      [
        12,
        {
          tipo: 'suprimento',
          valorCentavos: 800_00,
          contraContaId: CONTA_DA_FOLHA,
          transferenciaId: 'suprimento-da-sede',
        },
      ],
      [6, { tipo: 'recebimento', valorCentavos: 42_00, motivo: 'Troco devolvido pela supervisão' }],
      [
        3,
        {
          tipo: 'contagem',
          valorCentavos: 0,
          esperadoCentavos: 1_142_00,
          contadoCentavos: 1_140_00,
          motivo: 'Moedas do café',
        },
      ],
    ]
  return historia.map(([diasAtras, campos]) => {
    const dia = somarDias(hoje, -diasAtras)
    // The id is made from the type, so a second entry of the same type would collide with the
    // first. `campos` is spread last and wins over any field of the same name above it.
    return {
      id: `${campos.tipo}-da-sede`,
      contaId: CAIXA_DE_EXEMPLO,
      empresaId: VIGILANCIA,
      dia,
      em: aoMeioDia(dia),
      responsavel: QUEM_GUARDA,
      ...campos,
    }
  })
}

function transferencia(
  id: string,
  origem: ContaFinanceira,
  destino: ContaFinanceira,
  valorCentavos: number,
  em: Dia,
): Transferencia {
  // The verdict is asked for with the confirmation already given, and just its mark is used. It is
  // spread last, so its fields win over the ones above.
  return {
    id,
    ...pontasDaTransferencia(origem, destino),
    valorCentavos,
    em,
    descricao: `${origem.apelido} → ${destino.apelido}`,
    origem: 'contas',
    criadoEm: aoMeioDia(em),
    ...veredictoDaTransferencia({ origem, destino, confirmou: true }).marca,
  }
}

/** A conta em que cada empresa recebe, a da folha, o caixa da sede e um empréstimo devolvido em parte. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar(hoje, acervo) {
    const saldo = (valorCentavos: number) => ({ valorCentavos, em: hoje, origem: 'digitado' as const })
    const comum = { tipo: 'corrente', ativo: true, entraNoCaixa: true, empresaId: VIGILANCIA } as const
    // The position in the list keeps the account numbers apart (56780-0, 56781-0 and so on). With
    // one account per company, `recebimentoPadrao` can be true on all of them without two
    // competing for the same company.
    const queRecebem = acervo<Empresa>('empresas').map(
      ({ id, nome, cnpj }, i): ContaFinanceira => ({
        ...comum,
        id: contaDeExemplo(id),
        empresaId: id,
        apelido: `Movimento — ${nome}`,
        banco: '001',
        agencia: '1234',
        conta: `5678${i}-0`,
        saldo: saldo(id === VIGILANCIA ? 842_315_40 : 296_480_75),
        recebimentoPadrao: true,
        chavePix: limparDocumento(cnpj),
        pixCidade: 'Rio de Janeiro',
      }),
    )
    const folha = {
      ...comum,
      id: CONTA_DA_FOLHA,
      apelido: 'Conta da folha',
      banco: '341',
      agencia: '0412',
      conta: '20931-7',
      saldo: saldo(58_120_00),
    }
    const movimentos = movimentosDoCaixa(hoje)
    const estado = estadoDoCaixa(CAIXA_DE_EXEMPLO, movimentos, normalizarParametrosDoCaixa())
    // `tipo` has to come after `...comum`, which would otherwise leave this as a current account.
    // The `!` on the last movement holds because the history is a fixed, non-empty list.
    const caixa: ContaFinanceira = {
      ...comum,
      id: CAIXA_DE_EXEMPLO,
      apelido: 'Caixa da sede',
      tipo: 'caixinha',
      saldo: saldoGuardadoDoCaixa(estado, movimentos.at(-1)!.dia),
    }

    // The `!` relies on both companies being among those generated by 'cadastro', hence
    // `depoisDe`. Without one of them, `transferencia` would fail on reading its id.
    const de = (empresaId: string) => queRecebem.find(conta => conta.empresaId === empresaId)!
    // The loan of 60,000.00 and the return of 20,000.00 leave 40,000.00 outstanding. The third
    // transfer is the other side of the cash box supply: its id, its 800.00 and its 12 days ago
    // must match the 'suprimento' movement, which names it in `transferenciaId`.
    const transferencias: Transferencia[] = [
      transferencia('emprestimo', de(VIGILANCIA), de(SERVICOS), 60_000_00, somarDias(hoje, -150)),
      transferencia('devolucao', de(SERVICOS), de(VIGILANCIA), 20_000_00, somarDias(hoje, -80)),
      {
        ...transferencia('suprimento-da-sede', folha, caixa, 800_00, somarDias(hoje, -12)),
        descricao: `Suprimento do caixa ${caixa.apelido} ← ${folha.apelido}`,
        origem: 'caixa',
      },
    ]
    const par = { a: SERVICOS, b: VIGILANCIA }
    // The contract is dated two days before the loan (152 days ago against 150), and its limit of
    // 100,000.00 covers the 60,000.00 lent.
    const termos = {
      juros: 'sem-juros',
      prazo: somarDias(hoje, 215),
      limiteCentavos: 100_000_00,
      contratoAssinado: true,
      contratoEm: somarDias(hoje, -152),
    } as const
    return [
      ...[...queRecebem, folha, caixa].map(conta => documento('contas_financeiras', conta)),
      ...movimentos.map(movimento => documento('caixa_movimentos', movimento)),
      ...transferencias.map(uma => documento('transferencias', uma)),
      documento<ContratoDeMutuo>('mutuos_contratos', {
        id: idDoContratoDeMutuo(par),
        ...montarContratoDeMutuo(par, termos, QUEM_GUARDA),
      }),
    ]
  },
}
