import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { setItem } from '@/data/gravacao/itens'
import { criarLotacao } from '@/escalas/lotar/gravarLotacao'
import type { Casa } from '../salarios/escritorio'
import { CARGOS, CONDOMINIOS, type Gente, postoDe } from './mundo'

const LUGAR = { uf: 'MG', municipio: 'Contagem' }
const CNPJS = ['11222333000181', '33000167000101', '11444777000161']
const DIARISTAS = ['diarista-1', 'diarista-2', 'diarista-3', 'diarista-4']
export const DIARIA = 180_00

/** As empresas, o cliente que cada posto pede, e que é o próprio condomínio, os postos e as pessoas. */
export async function cadastrar({ gravar, servidor }: Casa, gente: readonly Gente[]) {
  for (const [i, id] of CONDOMINIOS.entries()) {
    const condominio = { nome: `Condomínio ${id.toUpperCase()}`, cnpj: CNPJS[i] }
    await gravar(`empresas/${id}`, { ...condominio, status: 'Ativa' })
    await gravar(`clientes/c-${id}`, { ...condominio, status: 'Ativo', tipoTomador: 'condominio' })
  }
  await gravar('config/dp', { cargos: CARGOS.map(nome => ({ nome, ativo: true })), localPadrao: LUGAR })
  for (const um of gente) {
    const posto = { nome: postoDe(um), clienteId: `c-${um.condominio}`, contratoId: null, status: 'Ativo', ...LUGAR }
    await gravar(`postos/${postoDe(um)}`, posto)
  }
  const valor = { funcao: 'Porteiro', postoId: null, valorCentavos: DIARIA, ativo: true }
  await gravar('extras_tabela/geral__porteiro', valor)
  for (const id of DIARISTAS) {
    const diarista = { nome: id, status: 'Ativo', vinculo: 'Freelancer', cargo: 'Porteiro', empresaId: 'a' }
    await gravar(`funcionarios/${id}`, { ...diarista, admissao: '2025-01-01' })
  }

  for (const um of gente) {
    const { id, admissao, saida, papel, condominio: empresaId, feriasDesde, diaBase, nasceu: dataNasc } = um
    const {
      vinculo = 'CLT - Prazo Indeterminado',
      tipoJornada,
      horaEntrada,
      horaSaida,
      intervaloMin,
      diasFolga,
    } = papel
    const doze36 = tipoJornada === '12x36'
    await setItem('funcionarios', id, {
      ...{ nome: id, matricula: id, status: 'Ativo', empresaId, cargo: papel.cargo, dataNasc, vinculo, admissao },
      ...{ pontoDesde: hoje(), salarioCentavos: um.salario[0], ...(doze36 && { almocoAutomatico: true }) },
      ...(papel.vinculo
        ? { esocial: { aprendiz: { fimDoContrato: saida?.dia ?? '2027-12-31' } } }
        : { feriasEmAbertoDesde: feriasDesde, diasDeFeriasEmAberto: 30 }),
    } as Partial<Funcionario>)
    const lotacao = { funcionarioId: id, funcionarioNome: id, status: 'Ativo' as const }
    const dias = doze36 ? { diaBase } : { diasFolga: [...diasFolga] }
    const jornada = { tipoJornada, horaEntrada, horaSaida, intervaloMin, ...dias }
    await criarLotacao({ ...lotacao, postoId: postoDe(um), postoNome: postoDe(um), ...jornada }, [])
  }
  await servidor.gatilhos.esperar()
}
