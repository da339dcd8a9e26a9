/*
 * Shows the three environments an eSocial event can go to as cards, and switches the company
 * between them. A click opens a confirmation whose demands grow with the risk of the target, and
 * only its acceptance calls the server action configurarAmbiente. The rules on who may switch and
 * when a reason is due come from troca, which that action also uses, so screen and server agree.
 */
import { FlaskConical, Landmark, TestTubeDiagonal } from 'lucide-react'
import { textosDoAmbiente } from '@/cadastro/esocial/ambiente'
import { mensagemDoErroDoEsocial, pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { CartaoDeAcao } from '../central/pecas'
import type { PropsDaAba } from '../central/useCentral'
import type { AmbienteDoEvento } from '../tipos'
import { podeTrocarOAmbiente, trocaPedeMotivo } from './troca'

/**
 * "desligado" is not offered: a company can leave it from here, but not go back to it. The as
 * const keeps each name as a literal type, which the lookups by alvo need.
 */
const AMBIENTES = [
  ['falso', FlaskConical],
  ['restrita', TestTubeDiagonal],
  ['producao', Landmark],
] as const

const botaoDe = (alvo: AmbienteDoEvento) =>
  alvo === 'producao' ? 'Ligar a produção' : `Passar para ${textosDoAmbiente[alvo].texto.toLowerCase()}`

/**
 * The paragraphs add up: going from production to the rehearsal shows both the warning about
 * events already sent and the one about false receipts.
 */
const Consequencias = ({ alvo, saiDaProducao }: { alvo: AmbienteDoEvento; saiDaProducao: boolean }) => (
  <>
    <p>{textosDoAmbiente[alvo].explicacao}</p>
    {alvo === 'producao' && (
      <p className="font-medium text-red-700">
        A partir daqui, o que for aceito vale para a fiscalização. O servidor só liga com: um lote já processado na
        produção restrita, as rubricas conferidas pelo contador, o CNPJ digitado e o motivo.
      </p>
    )}
    {saiDaProducao && (
      <p>Os eventos já mandados na produção continuam lá; a corrente de um evento não muda de ambiente.</p>
    )}
    {alvo === 'falso' && (
      <p>
        O ensaio não precisa de certificado. Os recibos e totais que voltarem são de mentira e ficam marcados como
        ensaio.
      </p>
    )}
  </>
)

export function EscolhaDoAmbiente({ central: { empresa, ambiente, situacao, confirmar } }: PropsDaAba) {
  const { ator } = useAuth()
  const avisar = useToast()

  // Only production is marked as dangerous and asks for the CNPJ to be typed. The reason depends
  // on both ends, so leaving production asks for one too.
  function passarParaOAmbiente(alvo: AmbienteDoEvento) {
    const { texto: nome } = textosDoAmbiente[alvo]
    const rotulo = `Digite o CNPJ de ${empresa.nome} para confirmar`
    confirmar({
      titulo: `Passar para: ${nome}`,
      rotuloDoBotao: botaoDe(alvo),
      perigosa: alvo === 'producao',
      pedeMotivo: trocaPedeMotivo(ambiente, alvo),
      pedeDigitar:
        alvo === 'producao' ? { rotulo, dica: 'Só os números ou com a máscara.', esperado: empresa.cnpj } : undefined,
      texto: <Consequencias alvo={alvo} saiDaProducao={ambiente === 'producao'} />,
      // Blank fields are left out, and the server fills them with empty text. A failure is
      // rethrown with a readable message, so the success notice and the reload below are skipped.
      async aoConfirmar({ motivo, digitado }) {
        await pedirAoEsocial<typeof import('./servidor/configurarAmbiente.acao')>({
          acao: 'configurarAmbiente',
          empresaId: empresa.id,
          ambiente: alvo,
          ...(motivo && { motivo }),
          ...(digitado && { confirmacao: digitado }),
        }).catch(erro => Promise.reject(new Error(mensagemDoErroDoEsocial(erro))))
        avisar(`Ambiente de ${empresa.nome}: ${nome}.`, 'success')
        situacao.tentarDeNovo()
      },
    })
  }

  // The current environment is tested first, so its seal shows even to someone who may not switch.
  // With production in use, a person who is not Admin sees the request line on the other two
  // cards.
  function botao(alvo: AmbienteDoEvento) {
    if (alvo === ambiente) return <Selo tom="ok">Em uso</Selo>
    if (!ator || !podeTrocarOAmbiente(ator, ambiente, alvo))
      return <span className="text-xs text-slate-600">Peça esta troca ao Admin.</span>
    return (
      <Botao variante="secundario" onClick={() => passarParaOAmbiente(alvo)}>
        {botaoDe(alvo)}
      </Botao>
    )
  }

  return (
    <SecaoDaPagina>
      <CartaoTitulo>Para onde vão os eventos{ambiente === 'desligado' && ' (hoje, desligado)'}</CartaoTitulo>
      <div className="grid gap-3 md:grid-cols-3">
        {AMBIENTES.map(([alvo, Icone]) => (
          <CartaoDeAcao
            key={alvo}
            icone={<Icone aria-hidden size={16} />}
            titulo={textosDoAmbiente[alvo].texto}
            texto={textosDoAmbiente[alvo].explicacao}
            botao={botao(alvo)}
          />
        ))}
      </div>
    </SecaoDaPagina>
  )
}
