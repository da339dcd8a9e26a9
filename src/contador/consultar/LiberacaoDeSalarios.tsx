import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { agoraEmMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { emLista, pluralizar } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { useCentralDoAmbiente } from '../ativar/centralDoAmbiente'
import { nomeDoContador } from '../convidar/vinculo'
import { Lendo } from '../Girando'
import { AvisoDaCentral, BotaoDaCentral, useAcaoDaCentral } from '../pecas/acoes'
import { useLeituraDaCentral } from '../pecas/leituras'
import {
  type AcessoDoContador,
  CONFIG_DA_CENTRAL,
  CONFIG_GERAL,
  type ConfigDaCentral,
  type LiberacaoDeSalario,
} from '../tipos'
import { MINIMO_DO_MOTIVO } from '../valores/lote'
import { DIAS_DA_LIBERACAO, MAXIMO_DO_MOTIVO, quemVeOsSalarios } from './liberacao'

const mudarLiberacao = noServidor<typeof import('./servidor/contabilLiberarSalarioIndividual.funcao')>(
  'contabilLiberarSalarioIndividual',
)

const AJUDA = `O contador vê só os totais da folha. Liberar mostra o valor de cada pessoa a quem atende a empresa hoje, por ${DIAS_DA_LIBERACAO} dias; cada consulta fica registrada.`

const textoDaLiberacao = ({ em, validaAte }: LiberacaoDeSalario, quantos: number): string =>
  `Liberado em ${diaBr(em)} para ${pluralizar(quantos, 'contador', 'contadores')}${validaAte ? `, até ${diaBr(validaAte)}` : ''} (o motivo está no histórico)`

function aindaSemVer(contadores: readonly AcessoDoContador[]): string {
  const nomes = emLista(contadores.map(nomeDoContador))
  return `${nomes} ainda ${contadores.length > 1 ? 'veem' : 'vê'} só os totais: feche e libere de novo.`
}

export function LiberacaoDeSalarios() {
  const { orgId, podeAgir, empresas, erroEmpresas, tentarEmpresas, vinculos, semVinculos } = useCentralDoAmbiente()
  const notify = useToast()
  const config = useLeituraDaCentral<ConfigDaCentral>(orgId, CONFIG_DA_CENTRAL, 'ler a configuração da Central')
  const { indo, erro, rodar } = useAcaoDaCentral()
  const [motivos, setMotivos] = useState<Record<string, string>>({})
  if (semVinculos) return null
  if (config.erro) return <ErroComTentar mensagem={config.erro} aoTentar={tentarEmpresas} />
  if (config.carregando) return <Lendo texto="Lendo…" />
  const liberacoes = config.dados.find(({ id }) => id === CONFIG_GERAL)?.salarioIndividual ?? {}
  const escrever = (empresaId: string, motivo: string) => setMotivos(todos => ({ ...todos, [empresaId]: motivo }))

  async function mudar(empresaId: string, liberar: boolean) {
    const pedido = { orgId, empresaId, liberar, ...(liberar && { motivo: motivos[empresaId] }) }
    if (!(await rodar(empresaId, () => mudarLiberacao(pedido), 'concluir'))) return
    escrever(empresaId, '')
    notify(liberar ? 'Salários liberados para o contador.' : 'Fechado de novo: o contador volta a ver só os totais.')
  }

  return (
    <Cartao className="text-sm text-slate-600">
      <CabecalhoDoCartao apoio={AJUDA}>Salário de cada pessoa</CabecalhoDoCartao>
      {erroEmpresas && <ErroComTentar mensagem={erroEmpresas} aoTentar={tentarEmpresas} />}
      {!erroEmpresas && !empresas.length && 'Nenhuma empresa cadastrada em Administração → Empresas.'}
      <AvisoDaCentral tom="erro">{erro}</AvisoDaCentral>
      <ul className="divide-y divide-slate-100">
        {empresas.map(({ id, nome }) => {
          const [liberacao, motivo = ''] = [liberacoes[id], motivos[id]]
          const liberados = quemVeOsSalarios(liberacao, vinculos, id, agoraEmMs())
          const liberada = !!liberados
          const curto = !liberada && motivo.trim().length < MINIMO_DO_MOTIVO
          return (
            <li key={id} className="grid gap-x-6 gap-y-2 py-3 md:grid-cols-2">
              <div>
                <p className="font-medium text-slate-900">{nome}</p>
                <p>
                  {liberacao && liberados
                    ? textoDaLiberacao(liberacao, liberados.veem.length)
                    : 'Fechado: o contador vê só os totais.'}
                </p>
                {!!liberados?.chegaramDepois.length && <p>{aindaSemVer(liberados.chegaramDepois)}</p>}
              </div>
              {podeAgir && (
                <div className="flex flex-col items-start gap-2">
                  {!liberada && (
                    <CampoForm
                      className="self-stretch"
                      label="Motivo da liberação"
                      hint={`Pelo menos ${MINIMO_DO_MOTIVO} letras — fica no histórico.`}
                    >
                      <CampoTexto maxLength={MAXIMO_DO_MOTIVO} value={motivo} aoMudar={texto => escrever(id, texto)} />
                    </CampoForm>
                  )}
                  <BotaoDaCentral
                    variant="neutral"
                    ocupado={indo === id}
                    disabled={!!indo || curto}
                    onClick={() => mudar(id, !liberada)}
                  >
                    {liberada ? 'Fechar de novo' : 'Liberar'}
                  </BotaoDaCentral>
                  {curto && (
                    <p role="status" className="text-xs">
                      {`Para liberar: Escreva o motivo da liberação (pelo menos ${MINIMO_DO_MOTIVO} letras) — ele fica no histórico.`}
                    </p>
                  )}
                </div>
              )}
            </li>
          )
        })}
      </ul>
    </Cartao>
  )
}
