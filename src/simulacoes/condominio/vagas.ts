import type { Ferias } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { comOsTurnos, criarQuadro, diasSeguidos, SEM_TURNOS } from '@/escalas/agenda/quadro'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import type { Vida } from '../paraTestes'
import { deFerias, escalado, type Gente, papeisDe, postoDe } from './mundo'

/** O que a Agenda da Escala pede para a semana. Só a porta não pode ficar vazia: dos outros lugares, ninguém disse que o são. */
export async function conferirAsVagas({ casa, balanco }: Vida, gente: readonly Gente[], segunda: Dia) {
  const { banco, raiz, ler } = casa
  const dias = diasSeguidos(segunda, 7)
  const turnos = (await ler<Turno>('turnos')).filter(({ data }) => dias.includes(data))
  const quadro = criarQuadro({
    ...{ dias, contratos: [], escalas: await ler<Lotacao>('escalas'), postos: await ler<Posto>('postos') },
    ...{ funcionarios: await ler<Funcionario>('funcionarios'), ferias: await ler<Ferias>('ferias') },
    ocorrencias: await ler<Ausencia>('ocorrencias'),
    config: (await banco.ler<NonNullable<FeriadosDoAmbiente>>(`${raiz}/config/dp`))!,
  })(comOsTurnos(SEM_TURNOS, turnos))
  for (const { posto, celulas } of quadro)
    for (const { data, vagos } of celulas) {
      const daqui = gente.filter(um => postoDe(um) === posto.id)
      const temPapel = (um: Gente) =>
        papeisDe(um).some(({ de, ate }) => somarDias(de, 1) <= segunda && de <= data && data <= ate)
      const fora = daqui.filter(
        um =>
          um.papel.setor === 'portaria' &&
          !(um.saida && um.saida.dia <= data) &&
          escalado(um, data) &&
          (deFerias(um, data) || temPapel(um)),
      )
      const vagas = fora.filter(
        ({ id }) => !turnos.some(um => um.data === data && um.cobre?.funcionarioId === id && um.origem === 'avulso'),
      ).length
      if (!vagos && !vagas) continue
      const resposta = vagos === vagas ? 'certas' : vagos > vagas ? 'acusacoes' : 'erradas'
      const oQue = `${posto.id}, ${data}: diz ${vagos}, são ${vagas} (${fora.map(({ id }) => id)})`
      balanco.anotar('Vagas', resposta, oQue)
    }
}
