import { iguais } from '@nuvem/comum/consulta'
import { mudancasOrdenadas } from '@/cadastro/contrato/vigenciaContratual'
import { estaEmAberto } from '@/cadastro/esocial/situacoes'
import type { Funcionario } from '@/cadastro/tipos'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import { guardarRascunho, mesmaEntrada } from '../../eventos/servidor/rascunhos'
import { cadastroEhDoEvento } from '../../eventos/servidor/refazer'
import type { EventoEsocial } from '../../tipos'
import { contratoDaEntrada, diaDaChegada, diaRetratadoNaAdmissao, fichaRegistradaEm } from '../contrato'
import type { EntradaDaAdmissao } from '../entradaDaAdmissao'
import { cadastroDaPessoa } from './cadastroDaPessoa'
import { pessoaAcompanhada, tentarSozinho } from './porContaPropria'
import { fatoDoEvento } from './vinculo'

/*
 * O salário e o cargo com que a pessoa entrou. Corrigidos sem data, não fazem um S-2206: só a admissão os conta, e sem a retificação
 * dela o governo, e a carteira de trabalho da pessoa, ficariam com os errados.
 */

function comQueChegou(ficha: Funcionario) {
  const chegada = diaDaChegada(ficha) ?? ''
  const { salarioCentavos, cargo } = fichaRegistradaEm(ficha, chegada)
  const datadas = mudancasOrdenadas(ficha.vigenciasContratuais).filter(({ aPartirDe }) => aPartirDe <= chegada)
  return { termos: { salarioCentavos, cargo }, datadas }
}

/** A mudança com data conta-se no dia dela, ainda que seja de antes da chegada. */
export function chegouDeOutroModo(antes: Funcionario, depois: Funcionario): boolean {
  const [era, ficou] = [comQueChegou(antes), comQueChegou(depois)]
  return iguais(era.datadas, ficou.datadas) && !mesmaEntrada(era.termos, ficou.termos)
}

const CORRIGIDO = 'O salário ou o cargo com que a pessoa entrou foi corrigido na ficha.'

/** A retificação que nasce daqui leva só o que se corrigiu: o endereço e a data-base de hoje já foram noutros eventos. */
export const soCorrigeOInicio = ({ motivo }: EventoEsocial): boolean => motivo === CORRIGIDO

/** A que alguém pediu segue a ficha inteira. */
export async function corrigirAdmissaoAceita(mesa: MesaDoEsocial, funcionarioId: string): Promise<void> {
  const pessoa = await pessoaAcompanhada(mesa, funcionarioId)
  const aceita = pessoa?.admissoes.find(({ situacao }) => situacao === 'aceito')
  if (!pessoa || !aceita?.entrada || !(await cadastroEhDoEvento(mesa, aceita))) return
  const { ficha, empresa, admissoes, eventos } = pessoa
  if (admissoes.some(um => estaEmAberto(um) && !soCorrigeOInicio(um))) return
  // Excluída a admissão, a correção dela iria como uma nova, de quem já não se contratou.
  if (eventos.some(um => um.referencia?.eventoExcluidoId === aceita.id && estaEmAberto(um))) return
  const dia = diaRetratadoNaAdmissao(ficha, empresa)
  const cadastro = await cadastroDaPessoa(mesa, ficha, empresa, dia)
  const { salarioCentavos, nmCargo, cboCargo } = contratoDaEntrada(fichaRegistradaEm(ficha, dia), cadastro, dia)
  const { entrada, referencia = {}, rotulo = '', competencia = '' } = aceita
  const aceito = (entrada as Partial<EntradaDaAdmissao>).contrato
  const contrato = { ...aceito, salarioCentavos, nmCargo, cboCargo }
  const retificacao = { entrada: { ...entrada, contrato }, referencia, rotulo, competencia, motivo: CORRIGIDO }
  const fato = fatoDoEvento(aceita)
  await tentarSozinho(mesa, guardarRascunho(mesa, 'S-2200', empresa.id, { ...retificacao, fato, corrigeOAceito: true }))
}
