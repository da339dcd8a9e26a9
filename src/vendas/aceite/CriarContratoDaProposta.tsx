import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { mensagemDaRecusa } from '@/sessao/erros/frases'
import type { Proposta } from '../propostas/tipos'
import { numeroDoContrato, valoresDosAnosAceitos, valorMensalNoInicio } from './planoDoContrato'
import { valoresAceitosPorAno } from './valoresAceitosPorAno'

const gerarContratoDaProposta =
  noServidor<typeof import('./servidor/gerarContratoDaProposta.funcao')>('gerarContratoDaProposta')
export type ContratoCriado = Awaited<ReturnType<typeof gerarContratoDaProposta>>

type Fase =
  | { nome: 'repouso' | 'confirmando' | 'criando' }
  | { nome: 'criado'; contrato: ContratoCriado }
  | { nome: 'falhou'; mensagem: string }

interface Props {
  proposta: Pick<Proposta, 'id' | 'numero' | 'valores' | 'aceite' | 'papelEnviado' | 'inicioVigencia'>
  /** Vale quando a proposta ainda não diz de que cliente é. */
  clienteIdDoLead?: string
  aoCriar?: (contrato: ContratoCriado) => void
  className?: string
}

export const fraseDoContrato = ({ numero, criouPosto, jaExistia }: ContratoCriado): string =>
  `${jaExistia ? 'Este contrato já existia' : 'Contrato criado'} — ${numero}${criouPosto ? ', com o posto e as funções da proposta.' : '.'}`

function Criado(contrato: ContratoCriado) {
  const { contratoId, numero } = contrato
  const caminho = contratoId ? `/app/contratos?contrato=${encodeURIComponent(contratoId)}` : '/app/contratos'
  return (
    <p role="status">
      {fraseDoContrato(contrato)} <LinkDeRota to={caminho}>Abrir contrato {numero}</LinkDeRota>
    </p>
  )
}

export function CriarContratoDaProposta({ proposta, clienteIdDoLead, aoCriar, className }: Props) {
  const [fase, setFase] = useState<Fase>({ nome: 'repouso' })
  const confirmar = () => setFase({ nome: 'confirmando' })

  async function criar() {
    setFase({ nome: 'criando' })
    try {
      const contrato = await gerarContratoDaProposta({ propostaId: proposta.id, clienteIdDoLead })
      setFase({ nome: 'criado', contrato })
      aoCriar?.(contrato)
    } catch (erro) {
      const mensagem = mensagemDaRecusa(erro, 'criar o contrato', 'Não deu para criar o contrato. Tente de novo.')
      setFase({ nome: 'falhou', mensagem })
    }
  }

  const valor = valorMensalNoInicio(proposta, hoje())
  const dosAnos = valoresDosAnosAceitos(proposta)
  const criando = fase.nome === 'criando'
  return (
    <div className={juntarClasses('flex flex-col items-start gap-2 text-sm text-slate-700', className)}>
      {fase.nome === 'repouso' && <Botao onClick={confirmar}>Criar contrato</Botao>}
      {(fase.nome === 'confirmando' || criando) && (
        <>
          <p>
            Cria o contrato {numeroDoContrato(proposta)}
            {valor ? ` de ${formatarCentavos(valor)}/mês` : ''} e o posto com as funções da proposta.
          </p>
          {dosAnos && (
            <p>
              {dosAnos}
              {valoresAceitosPorAno(proposta.papelEnviado?.dados?.porAno).length > 0 &&
                ' O contrato nasce com um valor só: mude-o nele quando o ano virar (fica escrito na observação).'}
            </p>
          )}
          <div className="flex gap-2">
            <Botao disabled={criando} onClick={criar}>
              {criando ? 'Criando…' : 'Confirmar'}
            </Botao>
            <Botao variante="secundario" disabled={criando} onClick={() => setFase({ nome: 'repouso' })}>
              Cancelar
            </Botao>
          </div>
        </>
      )}
      {fase.nome === 'criado' && <Criado {...fase.contrato} />}
      {fase.nome === 'falhou' && (
        <>
          <p role="alert" className="text-red-700">
            {fase.mensagem}
          </p>
          <Botao variante="secundario" onClick={confirmar}>
            Tentar de novo
          </Botao>
        </>
      )}
    </div>
  )
}
