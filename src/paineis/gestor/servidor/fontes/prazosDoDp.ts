/*
 * Turns the DP deadlines into findings, working them out from the records each person reaches,
 * which are read just once.
 */
import { apurarPrazos } from '@/cadastro/prazos/apurarPrazos'
import { lerRegistrosDoDp, registrosAoAlcance } from '@/cadastro/servidor/lerRegistrosDoDp'
import { diaBr } from '@/data/calendario/textos'
import { reguasDoSetor } from '../../reguas'
import { chaveDaPessoa, type Fonte, type ItemAchado } from '../achados'

export const prazosDoDp: Fonte = {
  nome: 'Prazos do DP',
  reguas: reguasDoSetor('dp'),
  async ler(banco, ambiente, hoje) {
    const registros = await lerRegistrosDoDp(banco, ambiente, hoje)
    // The key joins the person, or `sobre` when there is none, with the due date, so a deadline
    // that moves to another day is a new finding. Only expired ones carry `desde`.
    return alcanca =>
      apurarPrazos(registrosAoAlcance(registros, alcanca)).prazos.map(
        ({ tipo, situacao, sobre, venceEm, frase, pessoaId }): ItemAchado => ({
          reguaId: `dp.${tipo}`,
          chave: chaveDaPessoa(pessoaId ?? sobre, venceEm),
          texto: `${sobre}: ${frase} ${situacao === 'vencido' ? 'Venceu' : 'Vence'} em ${diaBr(venceEm)}.`,
          gravidade: situacao === 'vencido' ? 'alto' : 'medio',
          ...(situacao === 'vencido' && { desde: venceEm }),
        }),
      )
  },
}
