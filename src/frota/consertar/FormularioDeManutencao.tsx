/*
 * Registers a maintenance job, either just starting or already finished. The draft holds what is
 * typed, the entry day has its own state, and on each render the two are joined with the plate of
 * the chosen car into `completo`. Validation and saving both read that joined value, so what is
 * checked is what gets written. A tick for work already done reveals the closing fields and
 * decides whether repaired parts are saved.
 */
import { useState } from 'react'
import { agoraEmISO, hoje, paraISO } from '@/data/calendario/fuso'
import { addItem } from '@/data/gravacao/itens'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { fraseDaFalha } from '../falhas'
import type { ParteId } from '../regras/partesDoVeiculo'
import { opcoesDosCarros } from '../regras/veiculo'
import type { PessoaDaFrota, Veiculo } from '../tipos'
import { AvariasConsertadas } from './AvariasConsertadas'
import {
  CATEGORIAS_DA_MANUTENCAO,
  errosDaManutencao,
  type FormularioDeManutencao as Formulario,
  montarManutencao,
} from './manutencao'

/**
 * em and placa stay blank in the draft; `completo` fills them from the day and the chosen car.
 * Null in the numeric fields means not informed, as opposed to zero. Changes are spread into new
 * objects, so this shared constant is not altered between openings.
 */
const EM_BRANCO: Formulario & { partes: ParteId[] } = {
  veiculoId: '',
  placa: '',
  categoria: '',
  descricao: '',
  km: null,
  em: '',
  preventiva: false,
  jaConcluida: false,
  servico: '',
  custoCentavos: null,
  kmSaida: null,
  oficina: '',
  partes: [],
}

/**
 * "12.345" gives 12345 and "abc" gives null. "0" gives 0, because the test is on the text, and "0"
 * is not an empty string.
 */
const algarismos = (texto: string): number | null => {
  const digitos = texto.replace(/\D/g, '')
  return digitos ? Number(digitos) : null
}

interface Props {
  veiculos: readonly Veiculo[]
  autor: PessoaDaFrota
  aoFechar: () => void
}

export function FormularioDeManutencao({ veiculos, autor, aoFechar }: Props) {
  // Starts on today's date, worked out when the drawer opens. If midnight passes with the drawer
  // open, the next render no longer sees it as today and `completo` uses noon of that day.
  const [dia, setDia] = useState(hoje)
  const { form, mudar, alterado } = useRascunho(() => EM_BRANCO)
  // Takes just the fields that change. Choosing another car also sends an empty partes, because
  // the ticks refer to the damage of the previous car.
  const trocar = (mudanca: Partial<typeof form>) => mudar(atual => ({ ...atual, ...mudanca }))
  const { gravar, gravando } = useGravacao({ frase: fraseDaFalha('Não consegui gravar') })
  // Null until a car is chosen, or if the chosen one is no longer in the list; the plate is then
  // blank and the validation receives null.
  const veiculo = veiculos.find(({ id }) => id === form.veiculoId) ?? null
  // De hoje, vale a hora de agora; de outro dia só se sabe o dia, e fica o meio dele.
  const completo = {
    ...form,
    em: dia === hoje() ? '' : paraISO(`${dia}T12:00`),
    placa: veiculo?.placa ?? '',
  }
  // Adds the day to the errors of the form itself. Days are compared as text, which works because
  // year, month and day come in that order: if today is the 11th, the 12th gets the message, the
  // 11th and earlier give false, and an empty day is caught by the first test.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    ...errosDaManutencao(completo, { veiculo, agoraIso: agoraEmISO() }),
    dia: (!dia || dia > hoje()) && 'Diga em que dia o carro entrou na oficina.',
  }))

  // Stops at the first obstacle: invalid fields prevent the write, and an unsuccessful write keeps
  // the drawer open with what was typed.
  async function salvar() {
    if (cobrarErros()) return
    const feito = await gravar(async () => {
      // Parts are added just for work already done. If someone ticks parts and then unticks that
      // box, the ticks remain in the draft but are not saved, since spreading false adds nothing.
      // They come after montarManutencao, so they prevail over a field of the same name.
      await addItem('frota_manutencoes', {
        ...montarManutencao(completo, autor, agoraEmISO()),
        ...(form.jaConcluida && { partes: form.partes }),
      })
      // Reached after addItem resolves, so neither sentence appears for a record that was not
      // written. Work still to be done warns that the car is now blocked; finished work does not.
      return form.jaConcluida ? 'Manutenção registrada.' : 'Carro em manutenção — bloqueado para retirada até a baixa.'
    })
    if (feito) aoFechar()
  }

  return (
    <Gaveta
      aberto
      titulo="Nova manutenção"
      aoFechar={aoFechar}
      alterada={alterado}
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <fieldset disabled={gravando} className="flex min-w-0 flex-col gap-4">
        <CampoForm label="Carro" required error={erros.veiculoId}>
          <Selecao
            value={form.veiculoId}
            vazio="Escolha o carro"
            semOpcoes={SEM_CADASTRO.carro}
            opcoes={opcoesDosCarros(veiculos)}
            aoEscolher={veiculoId => trocar({ veiculoId, partes: [] })}
          />
        </CampoForm>
        <CampoForm label="Tipo de manutenção" required error={erros.categoria}>
          <Selecao
            value={form.categoria}
            vazio="Escolha"
            opcoes={CATEGORIAS_DA_MANUTENCAO}
            aoEscolher={categoria => trocar({ categoria })}
          />
        </CampoForm>
        <CampoForm label="O que é" required={form.categoria === 'outro'} error={erros.descricao}>
          <CaixaDeTexto maxLength={1000} value={form.descricao} aoMudar={descricao => trocar({ descricao })} />
        </CampoForm>
        <div className="grid grid-cols-2 gap-4">
          <CampoForm label="Entrou em" required error={erros.dia}>
            <CampoData value={dia} aoMudar={setDia} max={hoje()} />
          </CampoForm>
          <CampoForm label="Km na entrada" error={erros.km}>
            <CampoTexto
              inputMode="numeric"
              maxLength={7}
              value={form.km ?? ''}
              aoMudar={texto => trocar({ km: algarismos(texto) })}
            />
          </CampoForm>
        </div>
        <CampoForm label="Oficina">
          <CampoTexto maxLength={120} value={form.oficina} aoMudar={oficina => trocar({ oficina })} />
        </CampoForm>
        <LinhaDeMarcar checked={form.preventiva} aoMudar={preventiva => trocar({ preventiva })}>
          É preventiva
        </LinhaDeMarcar>
        <LinhaDeMarcar checked={form.jaConcluida} aoMudar={jaConcluida => trocar({ jaConcluida })}>
          O serviço já foi feito
        </LinhaDeMarcar>
        {form.jaConcluida && (
          <>
            <CampoForm label="O que foi feito" required error={erros.servico}>
              <CaixaDeTexto maxLength={1000} value={form.servico} aoMudar={servico => trocar({ servico })} />
            </CampoForm>
            <div className="grid grid-cols-2 gap-4">
              <CampoForm label="Valor" error={erros.custoCentavos} hint="em branco = não lançado">
                <CampoDinheiro
                  valueCents={form.custoCentavos}
                  aoMudar={custoCentavos => trocar({ custoCentavos })}
                  aoApagar={() => trocar({ custoCentavos: null })}
                />
              </CampoForm>
              <CampoForm label="Km na saída" error={erros.kmSaida}>
                <CampoTexto
                  inputMode="numeric"
                  maxLength={7}
                  value={form.kmSaida ?? ''}
                  aoMudar={texto => trocar({ kmSaida: algarismos(texto) })}
                />
              </CampoForm>
            </div>
            <AvariasConsertadas
              veiculoId={form.veiculoId}
              em={completo.em}
              partes={form.partes}
              aoMudar={partes => trocar({ partes })}
            />
          </>
        )}
      </fieldset>
    </Gaveta>
  )
}
