/*
 * Shows the medical certificates of one person that go to eSocial, each with its event or the
 * request to create one. Three readings filtered by the same person feed atestadosParaOEsocial,
 * which decides what is listed. Nothing is calculated until all three have arrived.
 */
import { onde } from '@nuvem/cliente/banco'
import { ACIDENTES_DE_TRANSITO } from '@/afastamentos/atestado'
import { useOcorrencias } from '@/cadastro/equipe/useOcorrencias'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { PropsDaAba } from '../../central/useCentral'
import type { PropsDaPessoa } from '../usePessoaNoEsocial'
import { atestadosParaOEsocial } from './atestadosParaOEsocial'
import { EventoOuPedido, LISTA, Linha } from './LinhaDoAfastamento'

export function AtestadosNoEsocial(props: PropsDaPessoa & PropsDaAba) {
  const { ficha } = props.pessoa
  // One filter serves the three readings, which keeps them on the same person.
  const dela = onde('funcionarioId', '==', ficha.id)
  const ausencias = useOcorrencias('ocorrencias', dela)
  const zeradas = useCollection('escalas_zeradas', dela)
  const ferias = useCollection('ferias', dela)
  // The first error found is shown, and it is tested before the loading state, so a failed reading
  // is not hidden by another still on its way.
  const erro = ausencias.erro ?? zeradas.erro ?? ferias.erro
  if (erro) return <Aviso className="mt-4">{mensagemDeErro(erro, 'ler os atestados desta pessoa')}</Aviso>
  // Calculating with one of the lists missing could show a certificate that the complete data
  // would change or leave out.
  if (ausencias.carregando || zeradas.carregando || ferias.carregando) return null
  const atestados = atestadosParaOEsocial({
    ficha,
    empresaId: ficha.empresaId ?? '',
    daPessoa: ausencias.data,
    inss: zeradas.data,
    ferias: ferias.data,
  })
  // With nothing to list, the whole block disappears, title included.
  if (!atestados.length) return null
  return (
    <BlocoDaJanela titulo="Atestados que vão ao eSocial">
      <ul className={LISTA}>
        {atestados.map(({ grupoId, rotulo, de, ate, infoMesmoMtv, tpAcidTransito, porque }) => {
          // Conditions that do not hold leave a false or empty value, which the filter below
          // removes before joining. A certificate of a single day shows its date once instead of a
          // range from that day to itself.
          const partes = [
            rotulo,
            de === ate ? diaBr(de) : `${diaBr(de)} a ${diaBr(ate)}`,
            infoMesmoMtv === 'S' && 'mesma doença',
            tpAcidTransito && `trânsito: ${ACIDENTES_DE_TRANSITO[tpAcidTransito]}`,
          ]
          // The explanation handed to EventoOuPedido: what is born is a draft, and it waits for
          // approval before being sent.
          const texto = `Nasce o afastamento de ${ficha.nome} de ${diaBr(de)} a ${diaBr(ate)} (${rotulo.toLowerCase()}), como rascunho na Central. ${porque} Ele só vai ao governo depois de aprovado.`
          return (
            <Linha
              key={grupoId}
              apoio={porque}
              acoes={<EventoOuPedido {...props} tipo="ausencia" id={grupoId} texto={texto} />}
            >
              {partes.filter(Boolean).join(' · ')}
            </Linha>
          )
        })}
      </ul>
    </BlocoDaJanela>
  )
}
