import { ErroDaNuvem } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { hoje } from '@/data/calendario/fuso'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { soOAlcance } from '@/sessao/permissoes/limites'
import { apurarPrazos } from '../prazos/apurarPrazos'
import type { PrazoDoDp, RespostaDosPrazos } from '../prazos/tiposDePrazo'
import { lerRegistrosDoDp, registrosAoAlcance } from './lerRegistrosDoDp'

/** O cartão da parede só conta os prazos de cada tipo: de quem é o acidente ou o exame não sai do servidor. */
const semDizerDeQuem = ({ tipo, situacao, venceEm }: PrazoDoDp): PrazoDoDp => ({
  tipo,
  situacao,
  venceEm,
  sobre: '',
  frase: '',
})

/** Os prazos do departamento pessoal no ambiente inteiro, contados a partir de hoje. */
export default funcao({
  entrada: z.object({ orgId: z.string() }),
  // A resposta fala de acidentes e de exames: é de quem lê os motivos das ausências.
  quem: ator => leColecaoInteira('funcionarios', ator) && leColecaoInteira('ocorrencias_detalhe', ator),
  naParede: true,
  async executar({ orgId }, { ator, banco }): Promise<RespostaDosPrazos> {
    if (orgId !== ator.orgId) throw new ErroDaNuvem('permission-denied', 'Estes prazos são de outro ambiente.')
    const apurados = apurarPrazos(registrosAoAlcance(await lerRegistrosDoDp(banco, orgId, hoje()), soOAlcance(ator)))
    return ator.soOlha ? { ...apurados, prazos: apurados.prazos.map(semDizerDeQuem) } : apurados
  },
})
