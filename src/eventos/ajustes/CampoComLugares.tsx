/*
 * Shows a labelled text box whose text may contain placeholders in double braces, with a hint
 * listing the permitted ones. Each render checks the text through lugaresEstranhos and names the
 * placeholders that do not belong; this warns but does not block, as every edit still goes to
 * aoMudar.
 */
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { lugaresEstranhos } from './textosDaNoite'

interface Props {
  rotulo: string
  valor: string
  padrao: string
  /** O que o texto pode usar, e o que cada lugar vira. */
  lugares: readonly string[]
  linhas?: number
  aoMudar: (texto: string) => void
}

/**
 * Wording for the hint only: casa is shown as "{{casa}} (o nome da casa)". A name without an entry
 * is listed without an explanation, and adding one here does not permit it in any field.
 */
const OQUE_E: Readonly<Record<string, string>> = {
  as_hora: 'às e a hora, quando há',
  casa: 'o nome da casa',
  data: 'o dia da noite',
  descricao: 'o texto do convite',
  empresa: 'a sua empresa',
  evento: 'o evento',
  gerado_em: 'quando o papel foi feito',
  hora: 'a hora',
  nome: 'o primeiro nome',
  numero: 'o número da fatura',
  ocorrencias: 'quantas ocorrências houve',
  pessoas: 'quantas pessoas trabalharam',
  assinante: 'quem assinou o termo',
  horario: 'das e até que horas',
  apresentacao: 'a hora de chegar',
  endereco: 'o endereço da casa',
  link: 'o endereço para responder',
}

const entreChaves = (nome: string) => `{{${nome}}}`

/** Um texto com lugares que o sistema preenche. */
export function CampoComLugares({ rotulo, valor, padrao, lugares, linhas = 2, aoMudar }: Props) {
  const estranhos = lugaresEstranhos(valor, lugares)
  // The default button compares trimmed texts, so outer spaces alone do not bring it up. Pressing
  // it is an ordinary edit through aoMudar.
  return (
    <div className="flex flex-col items-start gap-1">
      <CampoForm
        label={rotulo}
        className="w-full"
        hint={
          lugares.length > 0 &&
          `Pode usar: ${lugares.map(l => `${entreChaves(l)}${OQUE_E[l] ? ` (${OQUE_E[l]})` : ''}`).join(', ')}`
        }
      >
        <CaixaDeTexto rows={linhas} maxLength={3000} value={valor} aoMudar={aoMudar} />
      </CampoForm>
      {estranhos.length > 0 && (
        <AvisoEmLinha>
          ⚠ {estranhos.map(entreChaves).join(', ')} não existe neste campo — vai sair um buraco no papel do cliente.
        </AvisoEmLinha>
      )}
      {valor.trim() !== padrao.trim() && (
        <Botao variante="fantasma" aria-label={`texto padrão: ${rotulo}`} onClick={() => aoMudar(padrao)}>
          texto padrão
        </Botao>
      )}
    </div>
  )
}
