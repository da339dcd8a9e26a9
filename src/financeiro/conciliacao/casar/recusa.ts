import { ErroDaNuvem } from '@nuvem/comum/erros'

/** A frase é escrita para quem concilia, e chega à tela como está. */
export class RecusaDaConciliacao extends ErroDaNuvem {
  constructor(frase: string, detalhes?: unknown) {
    super('failed-precondition', frase, detalhes)
  }
}

/** O dinheiro passaria de uma empresa a outra: se o ambiente não bloqueia, basta confirmar e repetir. */
export class RecusaEntreEmpresas extends RecusaDaConciliacao {
  constructor(
    frase: string,
    readonly bloqueado: boolean,
  ) {
    super(frase, { entreEmpresas: { bloqueado } })
  }
}

/** O dinheiro desta linha já deve estar lançado: quem sabe que é outro confirma e repete. */
export class RecusaDoJaLancado extends RecusaDaConciliacao {
  constructor(frase: string) {
    super(frase, { jaLancado: true })
  }
}

/** Uma conta movimentada tem umas mil por mês. Cada importação percorre a fila inteira, e quem espera pelo servidor dá por ela. */
const MAIS_LINHAS = 20_000

export const recusaDoTamanho = (linhas: number): string | false =>
  linhas > MAIS_LINHAS &&
  'São linhas demais para uma conciliação só: acabe a que está aberta, ou baixe do banco um período mais curto.'

export function recusarSe(frase: string | null | undefined | false): void {
  if (frase) throw new RecusaDaConciliacao(frase)
}
