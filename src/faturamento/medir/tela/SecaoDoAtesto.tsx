/*
 * Shows where the client's confirmation of a measurement stands and lets the user send the link
 * for it. What appears is read from the atesto stored on medicao, and the button hands over to
 * pedirAtesto, so the section keeps no state of its own. While there is no atesto, a short text
 * tells whether the measurement must be saved first or is only waiting to be sent.
 */
import { dataHoraBrAs } from '@/data/calendario/textos'
import { useAmbiente } from '@/data/leituras/ganchos'
import { enderecoNoSite } from '@/data/texto/site'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { caminhoDoAtesto } from '../atesto/caminhoDoAtesto'
import type { PropsDaSecao } from './useEdicaoDaMedicao'

/**
 * The button needs an id, because the link is built from it, and stays locked while fazendo names
 * a running action. A divergence is a warning until atestadoEm is set, then it drops to 'info'.
 * The advice on correcting needs a divergence, no atestadoEm and a status other than 'Aberta';
 * with a faturaGeradaId it starts from the invoice, since that has to be dealt with before
 * reopening.
 */
export function SecaoDoAtesto({ edicao: { medicao, fazendo, pedirAtesto } }: PropsDaSecao) {
  const ambiente = useAmbiente()
  const { id, atesto } = medicao
  return (
    <SecaoDoFormulario
      id="atesto"
      titulo="Atesto do cliente"
      descricao="O fiscal do cliente confere por um link, sem senha. Atestar, só com a medição fechada."
      acoes={
        <Botao variante="secundario" disabled={!id || !!fazendo} onClick={pedirAtesto}>
          {atesto ? 'Enviar um link novo' : 'Enviar para atesto'}
        </Botao>
      }
    >
      <div className="space-y-3 text-sm">
        {atesto?.atestadoEm && (
          <Aviso gravidade="certo">Atestada pelo cliente em {dataHoraBrAs(atesto.atestadoEm)}.</Aviso>
        )}
        {atesto?.divergencia && (
          <Aviso gravidade={atesto.atestadoEm ? 'info' : 'atencao'}>Divergência apontada: {atesto.divergencia}</Aviso>
        )}
        {atesto?.divergencia && !atesto.atestadoEm && medicao.status !== 'Aberta' && (
          <p className="text-slate-600">
            Se o cliente tem razão,{' '}
            {medicao.faturaGeradaId
              ? 'cancele a fatura e reabra a medição para a corrigir, ou abata a diferença com uma nota de crédito.'
              : 'reabra a medição e corrija-a.'}
          </p>
        )}
        {atesto ? (
          <CampoForm
            label="Link do atesto"
            hint={`Criado em ${dataHoraBrAs(atesto.enviadoEm)}. Um link novo derruba este.`}
          >
            <CampoTexto
              readOnly
              value={enderecoNoSite(caminhoDoAtesto(ambiente, id, atesto.token))}
              onFocus={({ target }) => target.select()}
            />
          </CampoForm>
        ) : (
          <p className="text-slate-500">{id ? 'Ainda não foi enviada.' : 'Salve a medição para poder enviá-la.'}</p>
        )}
      </div>
    </SecaoDoFormulario>
  )
}
