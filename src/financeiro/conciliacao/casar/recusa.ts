import { ErroDaNuvem } from '@nuvem/comum/erros'

/** A frase é escrita para quem concilia, e chega à tela como está. */
export class RecusaDaConciliacao extends ErroDaNuvem {
  constructor(frase: string) {
    super('failed-precondition', frase)
  }
}
