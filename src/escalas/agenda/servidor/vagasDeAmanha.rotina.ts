import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import type { Lotacao, Posto, ResumoDasVagas, Turno } from '../../tipos'
import type { FeriadosDoAmbiente } from '../feriadosDosPostos'
import { comOsTurnos, criarQuadro, SEM_TURNOS } from '../quadro'
import { vagasDoQuadro } from '../vagasDoQuadro'
import { leitorDoAmbiente, lerAusencias } from './lerDoAmbiente'

function cartaDasVagas(data: Dia, { porPosto, totalVagos }: ReturnType<typeof vagasDoQuadro>) {
  const total = totalVagos ? pluralizar(totalVagos, 'vaga aberta', 'vagas abertas') : 'nenhuma vaga aberta'
  const assunto = `Escala de ${diaBr(data)}: ${total}`
  const postos = porPosto.map(({ nome, vagos }) => `${nome} — ${pluralizar(vagos, 'vaga', 'vagas')}`)
  const fecho = totalVagos ? 'Para cobrir, abra a Agenda da Escala.' : 'Todos os postos estão cobertos.'
  return { assunto, texto: [`${assunto}.`, postos.join('\n'), fecho].filter(Boolean).join('\n\n') }
}

export default rotinaPorAmbiente({
  quando: '0 18 * * *',
  async executar({ ambiente, marcada }, casa) {
    const { banco } = casa
    const ler = leitorDoAmbiente(banco, ambiente)
    const postos = await ler<Posto>('postos')
    if (!postos.length) return
    const data = somarDias(diaNoFuso(marcada), 1)
    const [escalas, funcionarios, turnos, ausencias, config] = await Promise.all([
      ler<Lotacao>('escalas'),
      ler<Funcionario>('funcionarios_quadro'),
      ler<Turno>('turnos', ['data', '==', data]),
      lerAusencias(ler, { de: data, ate: data }),
      banco.ler<FeriadosDoAmbiente>(`orgs/${ambiente}/config/dp`),
    ])
    // Contado como se já fosse amanhã: o documento que vence esta noite também abre vaga.
    const quadro = criarQuadro({ postos, escalas, funcionarios, ...ausencias, config, dias: [data], hoje: data })
    const vagas = vagasDoQuadro(quadro(comOsTurnos(SEM_TURNOS, turnos)))
    const email = await enviarAviso(casa, {
      ambiente,
      aviso: 'operacoes.vagas-de-amanha',
      chave: `vagas/${data}`,
      carta: cartaDasVagas(data, vagas),
    })
    const resumo: Omit<ResumoDasVagas, 'id'> = { data, ...vagas, em: new Date().toISOString(), email }
    await banco.gravar(`orgs/${ambiente}/escalas_resumos/${data}`, resumo)
  },
})
