/*
 * Enters a new fine or corrects an existing one with the same fields, limited to what is printed
 * on the notification; driver and situation are not touched here. The draft holds the day and the
 * hour separately, and `paraGravar` turns it into the stored shape. Validation and saving both go
 * through that conversion, so what is checked is what gets written. A new fine is completed by
 * `montarMulta`, while a correction sends the data before and after.
 */
import { agoraEmISO, horaDoInstante, paraISO } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import type { Ator } from '@/sessao/permissoes/ator'
import { fraseDaFalha } from '../falhas'
import { diaNoFusoDaFrota } from '../regras/frota'
import { opcoesDosCarros } from '../regras/veiculo'
import type { MultaDeTransito, Veiculo } from '../tipos'
import { type DadosDaMulta, dadosDaMulta, errosDaMulta, lerMulta, montarMulta } from './multa'

/**
 * The day and hour are apart because a half-typed moment has no valid `infracaoEm`. The plate is
 * left out because it follows from the chosen vehicle and is not typed.
 */
interface Digitada extends Omit<DadosDaMulta, 'infracaoEm' | 'placa'> {
  dia: string
  hora: string
}

/**
 * A new fine goes through `lerMulta` with an empty object, which gives every field its empty
 * value: blank texts, null amount and null points. `dadosDaMulta` then drops the driver and
 * situation, so the draft cannot carry them back into a write.
 */
function comoDigitada(multa: MultaDeTransito | null): Digitada {
  const { infracaoEm, placa: _, ...dados } = dadosDaMulta(multa ?? lerMulta({}, ''))
  return { ...dados, dia: diaNoFusoDaFrota(infracaoEm), hora: horaDoInstante(infracaoEm) }
}

interface Props {
  /** Nula, é uma nova. */
  multa: MultaDeTransito | null
  veiculos: readonly Veiculo[]
  ator: Ator | null
  aoFechar: () => void
}

export function FormularioDaMulta({ multa, veiculos, ator, aoFechar }: Props) {
  const { form, mudar, salvo, alterado } = useRascunho(() => comoDigitada(multa))
  // Merges over the draft it is handed, not over the `form` of this render, so two changes made in
  // a row do not undo each other.
  const trocar = (mudanca: Partial<Digitada>) => mudar(atual => ({ ...atual, ...mudanca }))
  const { gravar, gravando } = useGravacao({
    frase: fraseDaFalha('Não consegui gravar a multa', 'só o Administrador e o Operacional lançam multas'),
  })
  // The plate comes from the chosen vehicle; if that car is not in the list or has no plate, the
  // fine keeps the one it had. The moment is joined only when the day is filled and the hour has
  // the full shape: "14:30" passes, while "14:3" gives an empty text that the validation reports.
  const paraGravar = ({ dia, hora, ...dados }: Digitada): DadosDaMulta =>
    dadosDaMulta({
      ...dados,
      placa: veiculos.find(({ id }) => id === dados.veiculoId)?.placa || multa?.placa || '',
      infracaoEm: dia && /^\d\d:\d\d$/.test(hora) ? paraISO(`${dia}T${hora}`) : '',
    })
  // A missing hour shows up under the day field, because both make up `infracaoEm`. An amount of
  // zero was already turned into null by its field, so it counts as not filled in.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaMulta(paraGravar(form)))

  // Runs inside `gravar`: it returns the sentence for success and throws on failure.
  async function gravarMulta(): Promise<string> {
    if (!ator) throw new Error('Sua sessão não está aberta: entre de novo para lançar a multa')
    const dados = paraGravar(form)
    if (multa) {
      // Both sides pass through the same conversion, so trimmed spaces or the split of day and
      // hour do not look like changes.
      await gravarEdicao('frota_multas', multa.id, paraGravar(salvo), dados)
      return 'Dados da multa corrigidos.'
    }
    // The fine is born without a driver and as `a-indicar`, with the person who entered it and the
    // time recorded.
    await addItem('frota_multas', montarMulta(dados, { uid: ator.uid, nome: ator.nome }, agoraEmISO()))
    return 'Multa lançada — abra para ver quem dirigia e gerar a indicação.'
  }
  // Each step depends on the one before: errors prevent the write, and a failed write prevents
  // closing, which keeps what was typed.
  const salvar = async () => !cobrarErros() && (await gravar(gravarMulta)) && aoFechar()

  return (
    <Gaveta
      aberto
      titulo={multa ? 'Corrigir a multa' : 'Lançar uma multa'}
      subtitulo="Copie da notificação."
      aoFechar={aoFechar}
      alterada={alterado}
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <fieldset disabled={gravando} className="flex min-w-0 flex-col gap-4">
        <CampoForm label="Veículo" required error={erros.veiculoId}>
          <Selecao
            value={form.veiculoId}
            vazio="Escolha pela placa"
            opcoes={opcoesDosCarros(veiculos)}
            aoEscolher={veiculoId => trocar({ veiculoId })}
          />
        </CampoForm>
        <CampoForm label="Auto de infração" required error={erros.auto}>
          <CampoTexto maxLength={40} value={form.auto} aoMudar={auto => trocar({ auto })} />
        </CampoForm>
        <div className="grid grid-cols-2 gap-4">
          <CampoForm label="Dia da infração" required error={erros.infracaoEm}>
            <CampoData value={form.dia} aoMudar={dia => trocar({ dia })} />
          </CampoForm>
          <CampoForm label="Hora da infração" required>
            <CampoHora value={form.hora} aoMudar={hora => trocar({ hora })} />
          </CampoForm>
          <CampoForm label="Notificação recebida em">
            <CampoData value={form.recebidaEm} aoMudar={recebidaEm => trocar({ recebidaEm })} />
          </CampoForm>
          <CampoForm label="Indicar o condutor até" required error={erros.prazoIndicacao}>
            <CampoData value={form.prazoIndicacao} aoMudar={prazoIndicacao => trocar({ prazoIndicacao })} />
          </CampoForm>
          <CampoForm label="Valor" required error={erros.valorCentavos}>
            <CampoDinheiro
              valueCents={form.valorCentavos}
              aoMudar={centavos => trocar({ valorCentavos: centavos || null })}
            />
          </CampoForm>
          <CampoForm label="Pontos na CNH">
            <CampoTexto
              inputMode="numeric"
              maxLength={2}
              value={form.pontos ?? ''}
              aoMudar={texto => {
                // Anything but digits is discarded, so "7 pts" becomes 7.
                const digitos = texto.replace(/\D/g, '')
                // Above 40 the field is emptied, the same ceiling `lerMulta` applies when reading.
                // "0" is a non-empty text and stays as zero points, distinct from null, which
                // means not stated.
                trocar({ pontos: digitos && Number(digitos) <= 40 ? Number(digitos) : null })
              }}
            />
          </CampoForm>
        </div>
        <CampoForm label="Órgão autuador">
          <CampoTexto maxLength={120} value={form.orgao} aoMudar={orgao => trocar({ orgao })} />
        </CampoForm>
        <CampoForm label="Local">
          <CampoTexto maxLength={200} value={form.local} aoMudar={local => trocar({ local })} />
        </CampoForm>
        <CampoForm label="Enquadramento">
          <CaixaDeTexto
            maxLength={300}
            value={form.enquadramento}
            aoMudar={enquadramento => trocar({ enquadramento })}
          />
        </CampoForm>
      </fieldset>
    </Gaveta>
  )
}
