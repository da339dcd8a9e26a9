import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import type { ResumoDasVagas } from '../../tipos'
import { resumosAGuardar } from '../vagasDoQuadro'
import { lerVagas, type VagasDoDia } from './lerVagas'

function cartaDasVagas({ data, porPosto, totalVagos }: VagasDoDia) {
  const total = totalVagos ? pluralizar(totalVagos, 'vaga aberta', 'vagas abertas') : 'nenhuma vaga aberta'
  const assunto = `Escala de ${diaBr(data)}: ${total}`
  const postos = porPosto.map(({ nome, vagos }) => `${nome} — ${pluralizar(vagos, 'vaga', 'vagas')}`)
  const fecho = totalVagos ? 'Para cobrir, abra a Agenda da Escala.' : 'Todos os postos estão cobertos.'
  return { assunto, texto: [`${assunto}.`, postos.join('\n'), fecho].filter(Boolean).join('\n\n') }
}

export default rotinaPorAmbiente({
  quando: '0 18 * * *',
  async executar({ ambiente, marcada }, meios) {
    const { banco } = meios
    const [vagas] = await lerVagas(banco, ambiente, somarDias(diaNoFuso(marcada), 1))
    if (!vagas) return
    const { data } = vagas
    const email = await enviarAviso(meios, {
      ambiente,
      aviso: 'operacoes.vagas-de-amanha',
      chave: `vagas/${data}`,
      carta: cartaDasVagas(vagas),
    })
    const resumo: Omit<ResumoDasVagas, 'id'> = { ...vagas, em: new Date().toISOString(), email }
    const colecao = `orgs/${ambiente}/escalas_resumos`
    const lote = banco.lote()
    for (const { id } of await banco.buscar(colecao, { filtros: [['data', '==', data]] }))
      lote.apagar(`${colecao}/${id}`)
    for (const { id, ...dados } of resumosAGuardar(resumo)) lote.gravar(`${colecao}/${id}`, dados)
    await banco.escrever(lote)
  },
})
