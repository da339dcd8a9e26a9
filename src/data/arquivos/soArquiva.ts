import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import { ehCriacao, soMudou } from '@nuvem/comum/mudanca'

/** O papel guardado não se troca nem se apaga: o que já não serve arquiva-se, e continua na pasta. */
export const soArquiva = (mudanca: MudancaDeDocumento): boolean =>
  ehCriacao(mudanca) || soMudou(mudanca, ['arquivado', 'atualizadoEm', 'empresaDaPessoa'])
