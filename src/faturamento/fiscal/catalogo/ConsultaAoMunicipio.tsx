/*
 * Asks a municipality which service codes it accepts and shows the answer next to what the
 * catalogue holds. The request runs in the name of a company on the direct route that has a
 * certificate; without one, the section explains what is needed and offers no form. The answer
 * carries its own municipality code, which decides whether it may be shown under the current
 * selection.
 */
import { useState } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { comPontoFinal } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { nfseAcao } from '../../notas/nfse'
import { formatarCodigoNacional } from '../codigos'
import { municipioComUf } from '../municipios'
import {
  codigoAceitoEmTexto,
  codigoValeEm,
  conclusaoDaConsulta,
  type RespostaDosParametros,
} from '../parametrosDoMunicipio'
import type { ServicosFiscais } from '../tipos'
import { usePedidoFiscal } from '../usePedidoFiscal'

/**
 * Limits how many codes are listed for each service. The closing sentence still receives the
 * service's full answer, not the shortened list.
 */
const CODIGOS_A_VISTA = 10

function CodigosAceitos({ config, resposta }: { config: ServicosFiscais; resposta: RespostaDosParametros }) {
  const { competencia, municipioIbge, porServico } = resposta
  // Without a valid day in the answer, the heading omits the date and no code is struck through,
  // because validity cannot be judged.
  const comDia = ehDiaIso(competencia)
  // Two catalogue services can share a national code, so this takes the first non-empty municipal
  // code among them. If the first has an empty code and the second has 002, the result is 002; if
  // none has one, it is undefined.
  const doCatalogo = (cTribNac: string) =>
    config.servicos.map(um => (um.cTribNac === cTribNac ? um.cTribMunPorMunicipio?.[municipioIbge] : '')).find(Boolean)
  if (!Object.keys(porServico).length) return null
  return (
    <div role="status" className="mt-3 flex flex-col gap-1 text-sm text-slate-700">
      <p className="font-medium text-slate-900">
        Códigos que o município aceita para cada serviço (desdobros) e desde quando
        {comDia && ` — consulta para ${diaBr(competencia)}`}
      </p>
      {Object.entries(porServico).map(([cTribNac, doServico]) => (
        <p key={cTribNac}>
          <span className="font-medium tabular-nums">{formatarCodigoNacional(cTribNac)}: </span>
          {doServico.codigos.slice(0, CODIGOS_A_VISTA).map(codigo => {
            // Codes not valid on the consulted day are crossed out but stay listed, so the
            // maintainer of the catalogue can see that they exist. The key joins code and start
            // date, since one code may come with several dates.
            const Texto = comDia && !codigoValeEm(codigo, competencia) ? 's' : 'span'
            return (
              <Texto key={`${codigo.cTribMun}/${codigo.desde}`} className="mr-3">
                {codigoAceitoEmTexto(codigo)}
              </Texto>
            )
          })}
          {conclusaoDaConsulta(doServico, competencia, doCatalogo(cTribNac))}
        </p>
      ))}
    </div>
  )
}

export function ConsultaAoMunicipio({ config, empresas }: { config: ServicosFiscais; empresas: Empresa[] }) {
  const { ocupado, pedir } = usePedidoFiscal()
  const [municipioIbge, setMunicipioIbge] = useState('')
  // Kept when the selection changes and hidden by the municipality comparison at the end of the
  // render. A late answer for another municipality therefore never appears under the wrong name,
  // and going back to the earlier one shows it again.
  const [resposta, setResposta] = useState<RespostaDosParametros>()
  // The first company that meets both conditions is used, and its name is shown in the description
  // so the user knows whose certificate goes with the request.
  const empresa = empresas.find(({ fiscal, certificadoFiscal }) => certificadoFiscal && fiscal?.provedor === 'nacional')
  // Sends the company and municipality but no catalogue, so unsaved edits are not part of the
  // question. If the call rejects, setResposta does not run and the previous answer stays.
  const consultar = (empresaId: string) =>
    pedir(async () => setResposta(await nfseAcao({ acao: 'municipio', empresaId, municipioIbge })))
  return (
    <SubsecaoDoFormulario
      titulo="Perguntar ao município"
      descricao={
        empresa
          ? `Que códigos ele aceita para os serviços já salvos. A pergunta vai com o certificado de ${comPontoFinal(empresa.nome)}`
          : 'Para saber que códigos ele aceita, é preciso uma empresa no caminho direto, com o certificado enviado.'
      }
    >
      {empresa && (
        <div className="flex flex-wrap items-end gap-3">
          <CampoForm label="Município a consultar" className="w-72 max-w-full">
            <Selecao
              value={municipioIbge}
              aoEscolher={setMunicipioIbge}
              vazio="Selecione…"
              opcoes={config.municipios.map(municipio => ({ id: municipio.ibge, nome: municipioComUf(municipio) }))}
            />
          </CampoForm>
          <Botao variante="secundario" disabled={!municipioIbge || ocupado} onClick={() => consultar(empresa.id)}>
            {ocupado ? 'Consultando…' : 'Consultar'}
          </Botao>
        </div>
      )}
      {resposta?.municipioIbge === municipioIbge && <CodigosAceitos config={config} resposta={resposta} />}
    </SubsecaoDoFormulario>
  )
}
