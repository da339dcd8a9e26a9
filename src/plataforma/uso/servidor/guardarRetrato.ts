/*
 * Joins what the server counted on a day with the bytes the spaces hold, and writes the result
 * under that day. A day without a count still gets a record, with zeros and the reason in
 * erroGeral; the same reason is returned, so the caller learns of it without a throw.
 */
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { lerUsoDoEspaco } from '@/data/arquivos/usoDoEspaco'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import type { UsoDoProjeto } from '../usoDoServidor'

const SEM_CONTAGEM = { codigo: 'sem-contagem', mensagem: 'não há contagem gravada deste dia' }

/** Põe em `uso_dados_projeto` o que o servidor contou no dia, e diz por que não pôde. */
export async function guardarRetrato(
  { banco, uso }: Pick<Meios, 'banco' | 'uso'>,
  dia: Dia,
): Promise<UsoDoProjeto['erroGeral']> {
  const contado = await uso.lerDia(dia)
  // This read is not filtered by dia: the record of a past day carries the bytes held when it is
  // written.
  const espacos = await banco.buscar('espaco_uso')
  const retrato: UsoDoProjeto = {
    dia,
    banco: contado?.banco ?? { leituras: 0, gravacoes: 0, exclusoes: 0 },
    funcoes: contado?.funcoes ?? {},
    storage: {
      bytesEnviados: contado?.storage.bytesEnviados ?? 0,
      operacoes: contado?.storage.operacoes ?? 0,
      bytesGuardados: somaDe(espacos, espaco => lerUsoDoEspaco(espaco).usadoBytes),
    },
    erroGeral: contado ? null : SEM_CONTAGEM,
    lidoEm: agoraEmISO(),
  }
  await banco.gravar(`uso_dados_projeto/${dia}`, retrato)
  return retrato.erroGeral
}
